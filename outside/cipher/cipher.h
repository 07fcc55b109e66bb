#pragma once

#include <QByteArray>

/// The cipher of stored passwords. The same text always gives the same output, in hexadecimal digits;
/// all programs of an installation share one key. Texts are GBK.
namespace triple_des {

int DesEn(const QByteArray &str, QByteArray &out); ///< 0 done; 1 failed, `out` unchanged
int DesDe(const QByteArray &str, QByteArray &out); ///< the same

} // namespace triple_des

/// Both give 1 when done, 0 otherwise with the output unchanged.
namespace digest {

/// `uctype` 1: of the text; 2: of the file with this path. 32 small hexadecimal digits.
int MD5(int uctype, const QByteArray &sinput, QByteArray &soutput);
/// `uctype` 1 encodes, 2 decodes; white space in the input is passed over.
int Base64(int uctype, const QByteArray &sinput, QByteArray &soutput);

} // namespace digest
