#pragma once

#include "outside/device/disk_file.h"
#include "runtime/windows/window.h"
#include "tests/freight/issuing_client.h"

#include <QDir>
#include <QProcess>
#include <QRegularExpression>

/// A client with invoices to be corrected. Its disk's numbers begin at 00100001, on 20 May 2013.
class correcting_client : public issuing_client
{
protected:
    ~correcting_client() override
    {
        for (rt::window *left : rt::open_windows()) left->close_window();
    }

    /// Issues a positive invoice of 100 yuan with tax for each fee; its number.
    QString issue(const QStringList &fees = {"运费"})
    {
        enter_next(fees);
        EXPECT_EQ(told(rules.check(invoice)), "");
        EXPECT_EQ(invoice_issue().issue(invoice).result, issue_outcome::issued);
        return main.text(1, "jdhm");
    }
    static void go_to(const QDate &day) { rt::testing::set_clock(QDateTime(day, QTime(9, 15))); }
    static void change(const QString &sql) { ASSERT_TRUE(rt::sqlca.finish(rt::sqlca.execute(sql))) << qPrintable(rt::sqlca.text); }

    template <class Window>
    static Window &open(const char *name)
    {
        rt::window *opened = rt::open_sheet(name);
        rt::testing::settle();
        return dynamic_cast<Window &>(*opened);
    }
    /// The buttons and grids that can be used.
    static QString usable(const rt::window &form)
    {
        QStringList names;
        for (const rt::control *one : form.controls())
            if (one->is_enabled() && one->is_visible() && one->own_name().contains(QRegularExpression("^(cb|dw)_")))
                names << one->own_name();
        names.sort();
        return names.join(' ');
    }

    /// The flags of the invoices by their numbers: "102" for a voided, a positive and a negative one.
    static QString flags_in_database()
    {
        QString flags;
        rt::sqlca.select("SELECT group_concat(fpbz, '') FROM (SELECT fpbz FROM t09fpmx ORDER BY jdhm)").into(flags);
        return flags;
    }
    QString flags_on_disk() const
    {
        QString flags, state;
        device::disk_file file(disk);
        auto rows = file.tables().select("SELECT state FROM invoice ORDER BY number");
        while (rows.fetch(state)) flags += state == "00" || state == "12" ? "0" : state == "01" ? "2" : "1";
        return flags;
    }
    /// Those of both, which must agree.
    QString flags() const
    {
        EXPECT_EQ(flags_in_database(), flags_on_disk());
        return flags_in_database();
    }

    void plug_printer() const { qputenv("PRINT_TO", session.folder().toUtf8()); }
    /// The text of each printed page, without blanks.
    QStringList pages() const
    {
        QStringList texts;
        for (const QFileInfo &file : QDir(session.folder()).entryInfoList({"*.pdf"})) {
            QProcess reader;
            reader.start("pdftotext", {file.filePath(), "-"});
            EXPECT_TRUE(reader.waitForFinished());
            texts << QString::fromUtf8(reader.readAllStandardOutput()).remove(QRegularExpression("\\s"));
        }
        return texts;
    }

    const QString code = main.text(1, "jddm");
};
