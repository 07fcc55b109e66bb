#include "ftcommon/xml/xml_tokens_p.h"

#include <array>

namespace {

using kind = xml_token::kind;

struct keyword
{
    QStringView text;
    kind what;
    bool needs_whitespace = false; ///< after it
    bool starts_text = false;      ///< what follows keeps its blanks
};

// The first that fits counts.
constexpr std::array keywords {
    keyword {u"=", kind::assign},
    keyword {u"\"", kind::quote, /*needs_whitespace=*/false, /*starts_text=*/true},
    keyword {u"<?XML", kind::declaration, /*needs_whitespace=*/true},
    keyword {u"<!--", kind::comment_open, /*needs_whitespace=*/true, /*starts_text=*/true},
    keyword {u"<!DOCTYPE", kind::doctype_open, /*needs_whitespace=*/true},
    keyword {u"<?", kind::instruction_open, /*needs_whitespace=*/false, /*starts_text=*/true},
    keyword {u"</", kind::end_tag_open},
    keyword {u"/>", kind::empty_tag_close},
    keyword {u"-->", kind::comment_close},
    keyword {u"?>", kind::instruction_close},
    keyword {u"<", kind::tag_open},
    keyword {u">", kind::tag_close, /*needs_whitespace=*/false, /*starts_text=*/true},
};

bool is_whitespace(QChar character) { return character.unicode() <= 32; }

class tokenizer
{
public:
    tokenizer(QStringView text, std::size_t most) : text_(text), most_(most) {}

    std::vector<xml_token> run()
    {
        while (position_ < text_.size() && tokens_.size() <= most_) {
            const QChar character = text_[position_];
            if (is_whitespace(character) && !(in_data_ && keeps_blanks_)) {
                in_data_ = false;
                ++position_;
            } else if (const keyword *found = keyword_here()) {
                take(*found);
            } else {
                take_data_character();
            }
        }
        return std::move(tokens_);
    }

private:
    const keyword *keyword_here() const
    {
        const QStringView rest = text_.sliced(position_);
        for (const keyword &one : keywords) {
            if (one.text.front() != rest.front() || !rest.startsWith(one.text, Qt::CaseInsensitive)) continue;
            if (one.what == kind::assign && !in_tag_) continue;
            if (one.needs_whitespace && rest.size() > one.text.size() && !is_whitespace(rest[one.text.size()])) continue;
            return &one;
        }
        return nullptr;
    }

    void take(const keyword &found)
    {
        add(found.what, found.text.size());
        in_data_ = false;
        keeps_blanks_ = found.starts_text;
        if (found.text.back() == u'>') in_tag_ = false;
        if (found.text.front() == u'<') in_tag_ = true;
        if (found.what == kind::quote) take_enclosed(u"\"", kind::quote, last_quote_);
        if (found.what == kind::comment_open) take_enclosed(u"-->", kind::comment_close, last_comment_close_);
    }

    /// `last`: where the closing keyword stands for the last time, looked up once.
    void take_enclosed(QStringView closing, kind what, qsizetype &last)
    {
        if (last == not_looked_up) last = text_.lastIndexOf(closing);
        if (last < position_) return;
        add(kind::enclosed, text_.indexOf(closing, position_) - position_);
        add(what, closing.size());
    }

    void take_data_character()
    {
        if (!in_data_) add(kind::data, 0);
        in_data_ = true;
        ++tokens_.back().length;
        ++position_;
    }

    void add(kind what, qsizetype length)
    {
        tokens_.push_back({what, qint32(position_), qint32(length)});
        position_ += length;
    }

    static constexpr qsizetype not_looked_up = -2;

    QStringView text_;
    std::size_t most_;
    qsizetype position_ = 0;
    bool in_data_ = false;
    bool keeps_blanks_ = false;
    bool in_tag_ = false;
    qsizetype last_quote_ = not_looked_up;
    qsizetype last_comment_close_ = not_looked_up;
    std::vector<xml_token> tokens_;
};

} // namespace

std::vector<xml_token> xml_tokens(const QString &text, std::size_t most) { return tokenizer(text, most).run(); }
