/*
 * Checks the XML element tree from both ends: built by hand and written out, or read from text and
 * examined. Search, deletion and attribute calls come first, then writing, then reading of sound
 * and damaged text, then the passage of elements into row stores and a tree control, and last the
 * trims. The reading tests fill a parser through loadxml and judge it by its fields, its depth or
 * the text that generatexml gives back. Positions passed to the parser's methods count from 1,
 * while its element list is indexed from 0.
 */
#include "ftcommon/xml/nvo_xmlparser.h"

#include "runtime/controls/controls.h"
#include "runtime/rows/store.h"
#include "runtime/testing/testing.h"

#include <gtest/gtest.h>

// Starts from an element that a search has already returned and asks the parent for further ones
// until it gives null. The list thus shows what the parent's remembered search still yields, and
// that search is used up afterwards.
static QStringList tags(nvo_xmlparser &parent, nvo_xmlparser *first)
{
    QStringList found;
    for (; first; first = parent.getnextelement()) found += first->tag;
    return found;
}

/// What was read, written on one line.
static std::string reread(const QString &document)
{
    nvo_xmlparser root;
    EXPECT_TRUE(root.loadxml(document));
    // Line ends and tabs are dropped so that expected texts need no indentation. Those inside an
    // element's own text would vanish too, so cases about them cannot use this helper.
    return root.generatexml(false).remove("\r\n").remove('\t').toStdString();
}

TEST(xml_element, iteration_follows_the_last_search)
{
    nvo_xmlparser root;
    // Asking an element without children gives null and must not move the position: the children
    // added next are still listed from the first one.
    EXPECT_EQ(root.getnextelement(), nullptr);
    for (const char *tag : {"item", "other", "ITEM"}) root.addelement(tag);

    EXPECT_EQ(tags(root, root.getnextelement()), QStringList({"item", "other", "ITEM"})) << "any tag at first";
    EXPECT_EQ(tags(root, root.getelementnamed("Item")), QStringList({"item", "ITEM"}));
    EXPECT_EQ(root.getnextelement(), nullptr) << "it does not start again";

    // This leaves the search at the first child with the tag "item" remembered. The failed name
    // and the positions 0 and 4, both outside the three children, must not disturb that, so the
    // next match is the third child, "ITEM".
    root.getelementnamed("item");
    EXPECT_EQ(root.getelementnamed("none"), nullptr);
    EXPECT_EQ(root.getelement(0), nullptr);
    EXPECT_EQ(root.getelement(4), nullptr);
    EXPECT_EQ(root.getnextelement(), root.element[2].get()) << "a search without result changes nothing";

    // Fetching by position also sets the tag to follow. Position 1 is "item", so the iteration
    // goes on to "ITEM" and passes over "other".
    EXPECT_EQ(tags(root, root.getelement(1)), QStringList({"item", "ITEM"}));
    EXPECT_EQ(tags(root, root.getelement("other")), QStringList("other"));
}

TEST(xml_element, finds_anywhere_below_and_itself_first)
{
    nvo_xmlparser root;
    root.tag = "root";
    // The nested element lies below the first child and the second "wanted" is a direct child of
    // the root. Finding the nested one shows that a branch is searched to its end before the next
    // sibling.
    nvo_xmlparser *deep = root.addelement("a")->addelement("wanted");
    root.addelement("wanted");
    EXPECT_EQ(root.findelementnamed("WANTED"), deep);
    EXPECT_EQ(root.findelementnamed("Root"), &root);
    EXPECT_EQ(root.findelementnamed("none"), nullptr);
}

TEST(xml_element, deletes_children_and_attributes)
{
    nvo_xmlparser root;
    // A child below each element shows that deletion copes with whole branches, and that
    // gettotalelements counts direct children alone: x still has its own child when the total is
    // 1.
    for (const char *tag : {"item", "x", "ITEM", "y"}) root.addelement(tag)->addelement("below");
    // The name passed in belongs to a child that this very call deletes, so the method must not
    // depend on that string once the child is gone.
    root.deleteelementnamed(root.element[0]->tag);
    root.deleteelement(3);
    // The index is taken after the two deletions above, so the order of these calls matters.
    // Deleting by name, by position and by reference together leaves x alone.
    root.deleteelement(*root.element[1]);
    ASSERT_EQ(root.gettotalelements(), 1);
    EXPECT_EQ(root.element[0]->tag, "x");
    root.deleteelement("X");
    EXPECT_EQ(root.gettotalelements(), 0);

    // The return value is the number of attributes after adding. Names that differ only in case
    // are kept side by side, and a lookup by name takes the first match, so "Id" gives "1" and not
    // "3".
    EXPECT_EQ(root.addattribute("id", "1"), 1);
    EXPECT_EQ(root.addattribute("b", "2"), 2);
    EXPECT_EQ(root.addattribute("ID", "3"), 3);
    EXPECT_EQ(root.getattributevalue("Id"), "1");
    EXPECT_EQ(root.getattributevalue("none"), "");
    EXPECT_EQ(root.findattribute(2), "b");
    // Positions 0 and 4 lie just outside the three attributes and give empty names.
    EXPECT_EQ(root.findattribute(0) + root.findattribute(4), "");
    root.deleteattribute("iD");
    root.deleteattribute(2);
    // Names and values sit in two parallel lists, so a deletion has to take the same index from
    // both.
    EXPECT_EQ(root.attributename, QStringList("b"));
    EXPECT_EQ(root.attributevalue, QStringList("2"));

    root.reset();
    EXPECT_EQ(root.gettotalelements(), 0);
    EXPECT_EQ(root.attributename.size(), 0);
}

TEST(xml_writing, indents_and_escapes)
{
    nvo_xmlparser group;
    group.tag = "group";
    group.xmlencoding = "GBK";
    group.addattribute("xh", "1");
    nvo_xmlparser *first = group.addelement("data");
    first->addattribute("name", "fplx_dm");
    // This value holds all five characters that XML predefines entities for, and each must come
    // out escaped within the quotes.
    first->addattribute("value", "<\"R&D's\">");
    // The line break inside the text is written with the element's own indentation after it, so
    // "C" follows one tab. Since this element also has a child, its closing tag goes on a line of
    // its own.
    nvo_xmlparser *second = group.addelement("data", "A & B\r\nC");
    // The comment belongs to the element that follows it and is written above that element's tag.
    // Its two leading blanks come out as one.
    second->comment = QStringList {"  two lines "};
    second->addelement("deep");
    EXPECT_EQ(group.generatexml(true), "<?xml version=\"1.0\" encoding=\"GBK\"?>\r\n"
                                       "<group xh=\"1\">\r\n"
                                       "\t<data name=\"fplx_dm\" value=\"&lt;&quot;R&amp;D&apos;s&quot;&gt;\"/>\r\n"
                                       "\t<!-- two lines -->\r\n"
                                       "\t<data>A &amp; B\r\n\tC\r\n"
                                       "\t\t<deep/>\r\n"
                                       "\t</data>\r\n"
                                       "</group>");
    // An element without a tag gives an empty text rather than empty brackets.
    EXPECT_EQ(nvo_xmlparser().generatexml(false), "");
}

TEST(xml_reading, a_document_written_again_is_the_same)
{
    // The text is already in the writer's own layout, with CRLF and one tab per level, so it can
    // be compared character by character. The reader has to drop that indentation, or it would
    // come back as element text. The signs =, / and < inside values, text and comments must not be
    // taken for markup.
    const QString document = "<?xml version=\"1.0\" encoding=\"GBK\" standalone=\"yes\"?>\r\n"
                             "<?style href=\"a.xsl\" type=\"text\"?>\r\n"
                             "<!-- 发票 = <明细> -->\r\n"
                             "<!DOCTYPE business SYSTEM \"business.dtd\">\r\n"
                             "<business id=\"0901\" note=\"a = b / c\">\r\n"
                             "\t<body count=\"2\">\r\n"
                             "\t\t<!-- first -->\r\n"
                             "\t\t<group xh=\"1\"/>\r\n"
                             "\t\t<group xh=\"2\">\r\n"
                             "\t\t\t<data name=\"bz\">北京 至 上海 = 1</data>\r\n"
                             "\t\t</group>\r\n"
                             "\t</body>\r\n"
                             "</business>";
    nvo_xmlparser root;
    ASSERT_TRUE(root.loadxml(document));
    EXPECT_EQ(root.generatexml(true).toStdString(), document.toStdString());
}

TEST(xml_reading, declaration)
{
    // The blank text is refused and ends with version 1.0 and iso-8859-1, while an accepted text
    // without a declaration ends with all three fields empty. Names are matched without regard to
    // case and an unknown one such as "further" is passed over. The rows fix the present results
    // for unusual spacing and quoting as well.
    const struct
    {
        const char *text, *version, *encoding, *standalone;
        bool read;
    } cases[] = {
        {" \r\n ", "1.0", "iso-8859-1", "", false},
        {"<a/>", "", "", "", true},
        {"<?XML VERSION=\"1.1\" further=\"1\" Standalone=\"no\"?><a/>", "1.1", "", "no", true},
        {"<?xml version = \"1.0\" encoding =\"GBK\"?><a/>", "1.0", "", "", true},
        {"<?xml version='1.0' encoding='GBK'?><a/>", "+=encoding", "", "", true},
        {"<?xml?><a/>", "", "", "", true},
        {"<?xml version=\"1.0\"", "1.0", "", "", true},
    };
    for (const auto &[text, version, encoding, standalone, read] : cases) {
        nvo_xmlparser root;
        EXPECT_EQ(root.loadxml(text), read) << text;
        EXPECT_EQ(root.xmlversion, version) << text;
        EXPECT_EQ(root.xmlencoding, encoding) << text;
        EXPECT_EQ(root.xmlstandalone, standalone) << text;
    }
}

TEST(xml_reading, takes_what_it_can_of_any_text)
{
    // The second column records what this reader makes of a text, which is not always what the XML
    // standard asks for. Entities are not decoded, so "&amp;" is escaped once more and returns as
    // "&amp;amp;". Leading blanks of a text are dropped and trailing ones kept. Closing tags are
    // matched by case, so "</r>" does not close "<R>". Damaged input still counts as read, because
    // reread expects loadxml to succeed on every row.
    const struct
    {
        const char *document, *read;
    } cases[] = {
        {"<a></a>", "<a/>"},
        {"<a>  x y  </a>", "<a>x y  </a>"},
        {"<a b=\"1\" c=\"2\">t</a> rest <b/>", "<a b=\"1\" c=\"2\">t</a>"},
        {"<a>x &amp; y</a>", "<a>x &amp;amp; y</a>"},
        {"<a b=\"<x>=/>\"/>", "<a b=\"&lt;x&gt;=/&gt;\"/>"},
        {"<a>x>y</a>", "<a>x</a>"},
        {"<r><!-- note --><x/></r>", "<r><!-- note --><x/></r>"},
        {"<r><x><x>t</x></x></r>", "<r><x><x>t</x></x></r>"},
        {"<r><x><x>t</x><y/></x></r>", "<r><x><x>t</x></x><y/></r>"},
        {"<r>t<x/></r>", "<r>t</r>"},
        {"<R><x/></r>", "<R/>"},
        {"no markup at all", ""},
        {"<?xml version=\"1.0\"?>", ""},
        {"<!--word--><a/>", "<!--word/>"},
        // What follows the last child stays within its parent.
        {"<r><a><x/><!-- after --></a><b><y/> text </b><c/></r>", "<r><a><x/></a><b><y/></b><c/></r>"},
        {"<r><a><x/></a>tail</r><s><t/></s>", "<r><a><x/></a></r>"},
        // Damaged ones.
        {"<r><a><b><x/></a><c/></r>", "<r><a><b/></a></r>"},
        {"<r><a><b c</a><d/></r>", "<r><a><b c=\"&gt;\"/></a><d/></r>"},
        {"<r><a>x", "<r/>"},
        {"<a b=\"1", "<a b=\"+=1\"/>"},
        {"<a", "<a/>"},
        {"<", ""},
        {"<>", ""},
        {"<r><><a/></r>", "<r><a/></r>"},
        {"<!-- open <a/>", "<!-- +=open -->"},
        {"<!DOCTYPE a \"b\" <a/>", "<!DOCTYPE a \"b\" < a />>"},
    };
    for (const auto &[document, read] : cases) EXPECT_EQ(reread(document), read) << document;
}

// A childless element counts as 1, so the result is the number of levels including the element
// itself. The function recurses once per level and so uses stack in step with the depth it
// measures.
static int depth(const nvo_xmlparser &element)
{
    int deepest = 0;
    for (const auto &child : element.element) deepest = std::max(deepest, depth(*child));
    return deepest + 1;
}

TEST(xml_reading, hostile_documents_end_soon_and_shallow)
{
    // Integer division gives the number of whole pieces, so the text may fall a little short of
    // the size. For 100,000 characters that makes 33,333 of "<a>" but only 25,000 of "</a>", which
    // leaves openings without a closing tag.
    const auto filled = [](const QString &piece, qsizetype size) { return piece.repeated(size / piece.size()); };
    const qsizetype readable = 100'000, large = 1'500'000;
    QString nested;
    // Each tag is different and none is closed, so every search for a closing tag fails. The loop
    // ends after 13,889 openings, far more than the depth allowed below.
    for (int i = 0; nested.size() < readable; ++i) nested += QString("<a%1>").arg(i);

    const QString documents[] = {
        nested,
        filled("<a>", readable) + filled("</a>", readable),
        "<r>" + filled("<x><y/>", readable) + "</x></r>",
        "<r>" + filled("<x><y/><!-- c --> t </x>", readable) + "</r>",
        filled("<!-- ", readable),
        filled("\"<", readable),
        filled("<?", readable),
        "<r>" + filled("<a/>", large) + "</r>",
    };
    for (const QString &document : documents) {
        nvo_xmlparser root;
        // The result is not checked, since these texts may be refused or read in part. What counts
        // is that the call returns and that the tree stays within 200 levels.
        root.loadxml(document);
        EXPECT_LE(depth(root), 200);
    }
}

// The column types decide how a text is converted. The two datetime columns differ only in the
// format given by the list layout, which is the pattern their texts are read with.
static rt::definition sample_grid()
{
    rt::definition layout;
    layout.columns = {rt::integer_column("id"),   rt::text_column("name", 20),   rt::decimal_column("amount", 2),
                      rt::datetime_column("day"), rt::datetime_column("moment"), rt::text_column("place", 20)};
    rt::lay_out_list(layout, {{"day", "day", 100, {.format = "yyyy-mm-dd"}}, {"moment", "moment", 100, {.format = "yyyymmddhhmmss"}}});
    return layout;
}

TEST(xml_rows, records_become_rows)
{
    nvo_xmlparser root;
    // The values sit in different places on purpose: in child elements, in attributes, deeper
    // inside "more", and for "place" in an attribute of the outermost element, which both rows
    // take over. "ID" also has to find the column "id".
    root.loadxml("<list place=\"北京\"><head><name>all</name></head><rows>"
                 "<row ID=\"7\"><name>甲</name><amount>12.5</amount><day>2012-5-6</day><moment>20120506103000</moment></row>"
                 "<row id=\"8\" name=\"乙\"><more><amount>-0.07</amount></more><day>none</day></row></rows></list>");
    rt::store rows(sample_grid());
    // This row is there to be replaced: saveas empties the store first, so the count below is 2
    // and not 3.
    rows.insert_row();
    EXPECT_EQ(root.saveas(rows, "ROWS"), 2);
    ASSERT_EQ(rows.row_count(), 2);
    EXPECT_EQ(rows.number(1, "id"), 7);
    EXPECT_EQ(rows.text(1, "name"), "甲");
    EXPECT_EQ(rows.decimal(1, "amount"), rt::decimal::parse("12.5"));
    EXPECT_EQ(rows.datetime(1, "day"), QDate(2012, 5, 6).startOfDay());
    EXPECT_EQ(rows.datetime(1, "moment"), QDateTime(QDate(2012, 5, 6), QTime(10, 30)));
    EXPECT_EQ(rows.text(2, "name"), "乙");
    EXPECT_EQ(rows.decimal(2, "amount"), rt::decimal::parse("-0.07"));
    // "none" does not fit the date pattern, and the cell becomes null while the rest of the row is
    // kept.
    EXPECT_TRUE(rows.datetime(2, "day").is_null());
    EXPECT_EQ(rows.text(2, "place"), "北京");

    // With false the rows are added to those present, which makes 3.
    EXPECT_EQ(root.export_to(rows, "head", false), 1);
    EXPECT_EQ(rows.row_count(), 3);
    // A name that is not found gives no records, yet the store is emptied all the same.
    EXPECT_EQ(root.saveas(rows, "none"), 0);
    EXPECT_EQ(rows.row_count(), 0);
}

TEST(xml_rows, without_a_name_alike_children_are_the_records)
{
    // In the first case two alike children with elements of their own make all children records,
    // "s" included. Where the tags differ, or the alike children carry attributes only, the whole
    // element is one record.
    const struct
    {
        const char *document;
        long rows;
    } cases[] = {
        {"<l><r><id>1</id></r><r><id>2</id></r><s><id>3</id></s></l>", 3},
        {"<l><r><id>1</id></r><s><id>2</id></s></l>", 1},
        {"<l><r id=\"1\"/><r id=\"2\"/></l>", 1},
        {"<l id=\"5\"/>", 1},
    };
    for (const auto &[document, count] : cases) {
        nvo_xmlparser root;
        root.loadxml(document);
        rt::store rows(sample_grid());
        EXPECT_EQ(root.saveas(rows, ""), count) << document;
    }
}

// The pattern settles the order of the parts: "05/06/12" is 6 May under mm/dd/yy and 5 June under
// dd/mm/yy. Its letters may be of either case, the separators have to agree, "mmm" wants a month's
// name, and month 13 is refused. An empty day in the table means that no date may result.
TEST(xml_rows, date_patterns)
{
    // clang-format off
    const struct { const char *text, *pattern; QDate day; } cases[] = {
        {"20120506", "yyyymmdd", {2012, 5, 6}},   {"2012-5-6", "YYYY-MM-DD", {2012, 5, 6}},    {"05/06/12", "mm/dd/yy", {2012, 5, 6}},
        {"05/06/12", "dd/mm/yy", {2012, 6, 5}},   {"05/06/2012", "dd/mm/yyyy", {2012, 6, 5}},  {"05/06/2012", "mm/dd/yyyy", {2012, 5, 6}},
        {"06-may-12", "dd-mmm-yy", {2012, 5, 6}}, {"06-05-12", "dd-mmm-yy", {}},               {"2012/05/06", "yyyy-mm-dd", {}},
        {"2012-05-06", "yyyy/mm/dd", {}},         {"2012-13-06", "yyyy-mm-dd", {}},            {"", "yyyy-mm-dd", {}},
    };
    // clang-format on
    for (const auto &[text, pattern, day] : cases) {
        rt::definition layout;
        layout.columns = {rt::datetime_column("day")};
        rt::lay_out_list(layout, {{"day", "day", 100, {.format = pattern}}});
        rt::store rows(layout);
        nvo_xmlparser root;
        // An attribute on an element without children is enough for one record, so row 1 exists in
        // each case.
        root.addattribute("day", text);
        root.saveas(rows, "");
        // A null cell turns into a default QDateTime, whose date is invalid and equals the empty
        // QDate of the table.
        EXPECT_EQ(rows.datetime(1, "day").value_or({}).date(), day) << text << " " << pattern;
    }
}

TEST(xml_rows, a_grid_goes_out_and_comes_back)
{
    nvo_xmlparser out;
    out.tag = "list";
    const QStringList names {"甲公司", "R&D <北京>"};
    for (const QString &name : names) {
        nvo_xmlparser *row = out.addelement("row");
        row->addattribute("bm", "01");
        row->addelement("name", name);
        row->addelement("note", "x");
    }

    rt::store rows;
    // The columns are made from the document: the attribute comes first, then the child elements
    // in their order, and names repeated in the second row add no further column.
    ASSERT_TRUE(out.createdatawindow(rows));
    QStringList columns;
    for (const rt::column_info &one : rows.columns()) columns += one.name;
    EXPECT_EQ(columns, QStringList({"bm", "name", "note"}));
    EXPECT_EQ(rows.columns()[0].width, 120);
    EXPECT_EQ(rows.columns()[1].width, 200);

    EXPECT_EQ(out.saveas(rows, ""), 2);
    for (int i = 0; i < 2; ++i) EXPECT_EQ(rows.text(i + 1, "name"), names[i]);
    // An element without attributes or children offers nothing to make columns from.
    EXPECT_FALSE(nvo_xmlparser().createdatawindow(rows));
}

TEST(xml_rows, a_tree_shows_the_document)
{
    rt::testing::session session;
    rt::window window("w_tree", "", {1000, 1000}, rt::window_kind::main);
    rt::tree tree(&window, "tv", {0, 0, 900, 900});
    nvo_xmlparser root;
    root.loadxml("<!DOCTYPE a b><row id=\"1\" kind=\"\"><!-- note --><name>甲</name></row>");
    // Item 0 stands for the top level, so the root element becomes the first item below it.
    root.generatetreeviewitem(tree, 0);

    // The document type is placed below the root element and ahead of its children, although it
    // stands before the root in the text.
    const long row = tree.first_child(0), type = tree.first_child(row), name = tree.next(type);
    EXPECT_EQ(tree.label(row), "row id=1 kind=");
    EXPECT_EQ(tree.label(type), "a b");
    EXPECT_EQ(tree.label(name), "name");
    // An element's text becomes an item below it, followed by its comment with the blanks kept.
    EXPECT_EQ(tree.label(tree.first_child(name)), "甲");
    EXPECT_EQ(tree.label(tree.next(tree.first_child(name))), " note ");
}

// The wide blank U+3000 counts as content here. QString::trimmed would remove it, so it cannot
// stand in for these methods.
TEST(xml_texts, trims_take_control_characters_but_no_wide_blanks)
{
    EXPECT_EQ(nvo_xmlparser::lefttrimwhitespace(" \t甲 乙\n"), "甲 乙\n");
    EXPECT_EQ(nvo_xmlparser::righttrimwhitespace(" \t甲 乙\n"), " \t甲 乙");
    EXPECT_EQ(nvo_xmlparser::trimwhitespace("\r\n\u3000甲 "), "\u3000甲");
    EXPECT_EQ(nvo_xmlparser::trimwhitespace(" \r\n "), "");
}
