#pragma once

#include <QString>

#include <vector>

/// A piece of an XML text. Data is a name or a run of text; enclosed is what stands between two quotation marks
/// or in a comment, exactly as written; all others are markup.
struct xml_token
{
    enum class kind : quint8 {
        none,
        data,
        enclosed,
        assign,
        quote,
        declaration,
        comment_open,
        doctype_open,
        instruction_open,
        end_tag_open,
        empty_tag_close,
        comment_close,
        instruction_close,
        tag_open,
        tag_close
    };

    kind what = kind::none;
    qint32 start = 0;
    qint32 length = 0;
};

/// Stops soon after `most` tokens.
std::vector<xml_token> xml_tokens(const QString &text, std::size_t most);
