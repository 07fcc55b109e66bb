/*
 * Feeds small batch files, built from tags, to read_batch_file and compares the listed rows with
 * what is expected. The fixture's read() does the whole way: it parses into the batch, lists that
 * in a store and writes the asked columns as text, or says "refused". The tests go through the
 * decoding of values, the structure of records, cut-off files, the guess at the encoding, and the
 * totals reckoned from fee items. A refused file must leave the batch as it was.
 */
#include "ftbatch/batch_file.h"
#include "runtime/core/text.h"
#include "runtime/testing/testing.h"

#include <QStringEncoder>

#include <gtest/gtest.h>

namespace {

QString tagged(const QString &name, const QString &content) { return "<" + name + ">" + content + "</" + name + ">"; }
QString record(const QString &content) { return tagged("fpmx_row", content); }
QString remark(const QString &written) { return record(tagged("bz", written)); }
QString fee(const QString &amount, const QString &more = {}) { return tagged("child_qtxm", tagged("sjje", amount) + more); }
// with_fees("3", fee("1")) gives a record with slv 3 and a child_row_qtxm that holds one
// child_qtxm with sjje 1.
QString with_fees(const QString &rate, const QString &fees) { return record(tagged("slv", rate) + tagged("child_row_qtxm", fees)); }

class batch_file : public testing::Test
{
protected:
    /// Those columns of each record, or "refused".
    std::string read(const QByteArray &content, const QStringList &columns = {"bz"})
    {
        // On refusal the store is not filled again and keeps the rows of an earlier read. A file
        // without records is something else: it is accepted and gives empty text.
        if (!read_batch_file(content, batch)) return "refused";
        batch.list_in(listed);
        QString all;
        for (long row = 1; row <= listed.row_count(); ++row) {
            QStringList cells;
            for (const QString &column : columns) cells << listed.text(row, column);
            // Each row stands in brackets with a blank between its cells, so an empty first cell
            // shows as "[ 0 0 0]".
            all += "[" + cells.join(' ') + "]";
        }
        return all.toStdString();
    }

    // Declared first, so that the session exists before the store is made and until after it is
    // gone.
    rt::testing::session session;
    invoice_batch batch;
    rt::store listed {"d_plkj_plkj"};
};

TEST_F(batch_file, decodes_each_value_once)
{
    // "&amp;lt;" must end as "&lt;": a second decoding would make it "<". Blanks are cut off at
    // both ends, among them the zero-width and the no-break space, but a line break inside stays.
    // Numbers that stand for no character, such as 0 or half of a surrogate pair, refuse the file,
    // while a bare "&" or "<" in a text is kept.
    const std::pair<QString, const char *> cases[] = {
        {"甲&amp;乙 &lt;&gt;&apos;&quot;", "[甲&乙 <>'\"]"},
        {"&amp;lt;", "[&lt;]"},
        {"&#20140;&#x4EAC;&#x20000;", "[京京𠀀]"},
        {"<![CDATA[</bz> &amp; <!--]]>", "[</bz> &amp; <!--]"},
        {"甲<!-- </bz> -->乙", "[甲乙]"},
        {"R&D, 重量<5吨, a<b", "[R&D, 重量<5吨, a<b]"},
        {"\r\n\t 甲\n乙 \n", "[甲\n乙]"},
        {"&#x200B;甲&#xA0;", "[甲]"},
        {"&#0;", "refused"},
        {"&#xD800;", "refused"},
        {"&#12a;", "refused"},
    };
    for (const auto &[written, expected] : cases) EXPECT_EQ(read(rt::to_gbk(remark(written))), expected) << qPrintable(written);
}

TEST_F(batch_file, takes_every_record_or_none)
{
    const QString a = remark("a"), b = remark("b");
    // Unknown tags around or between records are passed over, even with attributes. Known ones are
    // strict: an attribute, capital letters within a record, a missing end or a second fee list
    // refuses the whole file, the good records with it. Repeating is judged by place: of two
    // filled bz in a record the first counts, but a value given twice within one fee item refuses.
    const std::pair<QString, const char *> cases[] = {
        {a + b, "[a][b]"},
        {a + record("") + "<fpmx_row/>" + b, "[a][][b]"},
        {"<!--" + a + "-->" + b, "[b]"},
        {"<!DOCTYPE all><all kind='1'>" + a + "<other>" + b + "</other></all>", "[a][b]"},
        {record("<bz/><bz />< bz><bz>a</bz><bz>b</bz>"), "[a]"},
        {"<sjje>1</sjje><BZ>c</BZ>" + b, "[b]"},
        {"", ""},
        {"no markup at all", ""},
        {"<fpmx_row id='1'><bz>a</bz></fpmx_row>" + b, "refused"},
        {record(tagged("child_row_qtxm", fee("1")) + tagged("child_row_qtxm", fee("2"))), "refused"},
        {"<fpmx_row><bz>a</bz>" + b, "refused"},
        {a + "<bz>b</bz></fpmx_row>", "refused"},
        {record("<child_row_qtxm>" + fee("1")), "refused"},
        {with_fees("3", "<child_qtxm><sjje>1</sjje>" + fee("2")), "refused"},
        {with_fees("3", fee("1", "<sfhs>0")), "refused"},
        {with_fees("3", fee("1") + "<child_qtxm id='2'><sjje>2</sjje></child_qtxm>"), "refused"},
        {"<FPMX_ROW></FPMX_ROW>" + b, "refused"},
        {record("<SLV>3</SLV>"), "refused"},
        {with_fees("3", fee("1", "<Sfhs>0</Sfhs>")), "refused"},
        {with_fees("3", fee("1") + fee("2").toUpper()), "refused"},
        {record("<slv rate='3'/>"), "refused"},
        {with_fees("3", fee("1") + "<child_qtxm sjje='2' />"), "refused"},
        {with_fees("3", fee("1", "<sjje>2</sjje>")), "refused"},
        {with_fees("3", fee("1", "<xmmc>a</xmmc><xmmc>b</xmmc>")), "refused"},
        {record(tagged("child_row_qtxm", fee("1")) + fee("2")), "refused"},
        {with_fees("3", fee("1")) + fee("2").toUpper(), "refused"},
    };
    for (const auto &[written, expected] : cases) EXPECT_EQ(read(rt::to_gbk(written)), expected) << qPrintable(written);
}

TEST_F(batch_file, refuses_a_file_that_is_cut_off_anywhere_and_keeps_the_batch)
{
    const QString head = "<?xml version='1.0' encoding='UTF-8'?>";
    const QByteArray whole = (head + tagged("all", with_fees("3", fee("1")) + "<!-- 注 -->" + remark("<![CDATA[京]]>"))).toUtf8();
    ASSERT_EQ(read(whole), "[][京]");
    // The cuts begin one byte after the declaration, so even the shortest piece holds the "<" of
    // an unfinished tag, and the longest lacks only the last ">".
    for (qsizetype length = head.size() + 1; length < whole.size(); ++length) EXPECT_EQ(read(whole.left(length)), "refused") << length;
    // Listed anew, because a refused read() does not get that far: the two records of the whole
    // file must still be in the batch.
    batch.list_in(listed);
    EXPECT_EQ(listed.row_count(), 2);
}

TEST_F(batch_file, knows_the_encoding_whatever_the_file_declares)
{
    // The longer text has characters that GBK lacks, such as 䶮, so it is written in GB18030 and
    // Unicode only; the shorter one serves for GBK.
    const QString text = remark("北京市，€1 m³，刘䶮、㭎"), in_gbk = remark("北京市，€1");
    const auto gb18030 = [](const QString &written) -> QByteArray { return QStringEncoder("GB18030")(written); };
    for (const char *declared : {"", "GBK", "UTF-8"}) {
        const QString head = *declared ? QString("<?xml version='1.0' encoding='%1'?>").arg(declared) : "";
        EXPECT_EQ(read((head + text).toUtf8()), "[北京市，€1 m³，刘䶮、㭎]") << declared;
        EXPECT_EQ(read("\xEF\xBB\xBF" + (head + text).toUtf8()), "[北京市，€1 m³，刘䶮、㭎]") << declared;
        EXPECT_EQ(read(gb18030(head + text)), "[北京市，€1 m³，刘䶮、㭎]") << declared;
        EXPECT_EQ(read(gb18030(head + in_gbk)), "[北京市，€1]") << declared;
        EXPECT_EQ(read(rt::to_gbk(head + in_gbk)), "[北京市，€1]") << declared;
        EXPECT_EQ(read((head + remark("京")).toUtf8()), "[京]") << declared;
        // In UTF-8 周敏 is E5 91 A8 E6 95 8F. Each E6 is taken out here, and what is left is no
        // longer UTF-8. It must not be taken for another encoding just because that could read it.
        const QByteArray broken = (head + remark("周敏周敏") + remark("周敏")).toUtf8().replace("\x91\xA8\xE6", "\x91\xA8");
        EXPECT_EQ(read(broken), "refused") << "as GB18030 it would be readable";
    }
    EXPECT_EQ(read(QStringEncoder(QStringEncoder::Utf16BE, QStringEncoder::Flag::WriteBom)(text)), "[北京市，€1 m³，刘䶮、㭎]");
}

TEST_F(batch_file, knows_the_encoding_by_few_foreign_characters)
{
    const auto written = [](const QString &firm, const QString &clerk) {
        return record(tagged("shrmc", firm) + tagged("skr", clerk) + tagged("bz", "运费"));
    };
    // Each clerk is paired with each firm, and each pair is read in both encodings. The names are
    // short, so there are few bytes to tell the encodings apart by.
    for (const char *clerk :
         {"杨静平", "郑伟", "谢英", "温洁栋", "陆姣杰", "任亨姬", "高翠辰", "牛元菁", "韦桐咏", "李伟", "王芳", "张秀英"})
        for (const char *firm : {"Beispiel Bau GmbH", "Müller & Café", "DHL贸易"}) {
            const QString one = written(firm, clerk);
            const std::string expected = QString("[%1 %2 运费]").arg(firm, clerk).toStdString();
            EXPECT_EQ(read(rt::to_gbk(one), {"shrmc", "skr", "bz"}), expected) << "GBK";
            EXPECT_EQ(read(one.toUtf8(), {"shrmc", "skr", "bz"}), expected) << "UTF-8";
        }

    // Harder still: a single short word is all there is beside the tags, first in GBK, then in
    // UTF-8.
    for (const char *only : {"杨静平", "梅颖", "郑胜", "叶思泉"}) EXPECT_EQ(read(rt::to_gbk(remark(only))), "[" + std::string(only) + "]");
    for (const char *only : {"½ t", "Ø", "20 °C", "Иванов", "Ελλάς", "3 × 40"})
        EXPECT_EQ(read(remark(only).toUtf8()), "[" + std::string(only) + "]");

    // Takes one byte out of a character of several bytes, each in turn. Without 运费 the first
    // record has only accented Latin letters, where little speaks against a wrong guess.
    for (const QString &one : {written("Łódź Żegluga", "Björn Åkerlund").remove("运费"), written("Société Générale", "杨静平")}) {
        const QByteArray whole = one.toUtf8();
        for (qsizetype at = 0; at < whole.size(); ++at)
            if (uchar(whole[at]) >= 0x80) {
                EXPECT_EQ(read(QByteArray(whole).remove(at, 1)), "refused") << "without byte " << at << " of " << qPrintable(one);
            }
    }
}

TEST_F(batch_file, reckons_the_totals_from_the_fee_items_alone)
{
    // At 3 percent, 103 with tax is 100 and 3, and 100 without tax adds 100 and 3: together 200, 6
    // and 206, whatever hjje the file gives. Each fee is rounded before adding: 12.35 + 12.34 + 1
    // is 25.69, with "1,000" and the empty item as 0. Signs count within the sum, 1000 - 200 =
    // 800, but the result loses its own: -1200 becomes 1200. An unreadable rate leaves slv empty
    // and the totals 0.
    const std::pair<QString, const char *> cases[] = {
        {with_fees("3", fee("103") + fee("100", tagged("sfhs", "0")) + tagged("hjje", "7")), "[3 200 6 206]"},
        {with_fees("\n -3\n", fee("\n\t-100\n", tagged("sfhs", "\n0\n"))), "[3 100 3 103]"},
        {with_fees("", fee("12.345") + fee("12.344") + fee("1,000") + tagged("child_qtxm", "") + fee("1")), "[0 25.69 0 25.69]"},
        {with_fees("11%", fee("1")), "[ 0 0 0]"},
        {with_fees(QString(38, '9'), fee("1")), "[ 0 0 0]"},
        {with_fees("0", fee("1000") + fee("-200") + fee("0")), "[0 800 0 800]"},
        {with_fees("0", fee("-1000") + fee("-200") + fee("0")), "[0 1200 0 1200]"},
        {with_fees("0", tagged("child_qtxm", tagged("xmmc", "&lt;sjje&gt;9&lt;/sjje&gt;") + tagged("sjje", "100"))), "[0 100 0 100]"},
        {with_fees("3", fee(QString(38, '9'))), "[3 0 0 0]"},
        {with_fees(QString(14, '9'), fee(QString(14, '9'), tagged("sfhs", "0"))), "[99999999999999 99999999999999 0 0]"},
        {record(tagged("child_row_qtxm2", fee("5"))), "[0 0 0 0]"},
    };
    for (const auto &[written, expected] : cases)
        EXPECT_EQ(read(rt::to_gbk(written), {"slv", "hjje", "se", "jshj"}), expected) << qPrintable(written);
}

TEST_F(batch_file, knows_whether_an_amount_includes_tax_or_refuses)
{
    // At 3 percent, 103 with tax splits into 100 and 3; without it, 3.09 comes on top and makes
    // 106.09. An empty flag means that tax is included, and so does a missing one, as the last
    // check shows. A flag that is in neither list refuses the file, even a near miss such as "01"
    // or a full-width digit.
    const std::pair<const char *, QStringList> cases[] = {
        {"[100 3 103]", {"", "1", "\n1 ", "是", "含税", "True", "YES", "y"}},
        {"[103 3.09 106.09]", {"0", " 0\n", "否", "不含税", "False", "no", "N"}},
        {"refused", {"０", "１", "0.0", "00", "01", "-1", "2", "免", "none", "不"}},
    };
    for (const auto &[totals, flags] : cases)
        for (const QString &flag : flags)
            EXPECT_EQ(read(rt::to_gbk(with_fees("3", fee("103", tagged("sfhs", flag)))), {"hjje", "se", "jshj"}), totals)
                << qPrintable(flag);
    EXPECT_EQ(read(rt::to_gbk(with_fees("3", fee("103"))), {"hjje", "se", "jshj"}), "[100 3 103]");
}

} // namespace
