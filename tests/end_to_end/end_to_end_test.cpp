#include "outside/device/disk_file.h"
#include "runtime/core/files.h"
#include "runtime/core/processes.h"
#include "runtime/database/transaction.h"
#include "samples/sample_people.h"
#include "tests/end_to_end/virtual_screen.h"

#include <QCoreApplication>
#include <QDir>
#include <QDirIterator>

#include <gtest/gtest.h>

#include <linux/capability.h>
#include <sys/prctl.h>

using rt::sqlca;

namespace {

const sample_user &clerk = sample_users[1];
const QString frame = "Quellon－－Fraxlin", box = "提示信息";

/// Gives what the program wrote.
QString run(const QString &program, const QStringList &words,
            const QProcessEnvironment &environment = QProcessEnvironment::systemEnvironment())
{
    QProcess process;
    process.setProcessEnvironment(environment);
    process.start(program, words);
    EXPECT_TRUE(process.waitForFinished()) << program.toStdString();
    EXPECT_EQ(process.exitCode(), 0) << program.toStdString() << ": " << process.readAllStandardError().toStdString();
    return QString::fromUtf8(process.readAllStandardOutput());
}

/// An installation with the sample's users, parties and disks. Its programs are links to those that were built.
class installation : public testing::Test
{
protected:
    installation()
    {
        qputenv("VORN_HOME", folder.path().toUtf8());
        qputenv("PRINT_TO", folder.filePath("print").toUtf8());
        qputenv("ASAN_OPTIONS", "detect_leaks=0"); // the desktop's libraries keep some memory to the end
        QProcessEnvironment linking = QProcessEnvironment::systemEnvironment();
        linking.insert("CMAKE_INSTALL_MODE", "ABS_SYMLINK");
        const QStringList install = {"--install", BUILD_FOLDER, "--prefix", folder.path(), "--component"};
        run("cmake", install + QStringList("programs"), linking);
        run("cmake", install + QStringList("settings"));
        run(BUILD_FOLDER "/samples/sample_users", {});
        run(BUILD_FOLDER "/samples/sample_year", {"0"});
    }

    static void expect_no_secret(const QByteArray &text, const QString &where)
    {
        for (const char *secret : {clerk.password, sample_pin})
            EXPECT_FALSE(text.contains(secret)) << secret << " stands in " << where.toStdString();
    }

    void expect_no_secret_in_files() const
    {
        for (QDirIterator files(folder.path(), QDir::Files | QDir::Hidden, QDirIterator::Subdirectories); files.hasNext();) {
            const QString file = files.next();
            expect_no_secret(rt::read_file(file).value_or(""), file);
        }
    }

    /// What the installation's running programs were started with.
    void expect_no_secret_in_processes() const
    {
        int seen = 0;
        for (const QString &process : QDir("/proc").entryList({"[0-9]*"}, QDir::Dirs)) {
            const QByteArray command = rt::read_file("/proc/" + process + "/cmdline").value_or("");
            if (!command.startsWith(folder.path().toUtf8())) continue;
            expect_no_secret(command, "a command line");
            ++seen;
        }
        EXPECT_EQ(seen, 1);
    }

    void log_in()
    {
        hub.setProcessEnvironment(screen.environment());
        hub.setStandardErrorFile(log); // the freight client inherits it
        hub.start(folder.filePath("derozaapp"), {});
        screen.wait_for("derozaapp");
        screen.type(QString(clerk.id).toLower());
        screen.press("Tab");
        screen.type(clerk.password);
        screen.press("Tab space");

        screen.wait_for("vorn09app");
        EXPECT_TRUE(hub.waitForFinished()) << "the hub stays open";
        screen.type(sample_pin);
        screen.press("Tab space");
        screen.wait_for(frame);
    }

    void enter_invoice()
    {
        screen.press("Alt_L Right Down Return");
        screen.wait_until_still();
        screen.type("syjc"); // the consignee by its initials
        screen.press("Down Return Tab Tab");
        screen.type("cpgt");                                                   // the consignor
        screen.press("Down Return Tab Tab alt+Down Down Down Return Tab Tab"); // who is also the recipient
        screen.type("Beijing - Tianjin");
        screen.press("Tab Tab Tab Tab Tab Tab");
        screen.type("Steel coils");
        screen.press("Tab Tab");
        screen.type("yf");
        screen.press("Down Return Tab");
        screen.type("5600");
        screen.press("alt+i");
        screen.type("zxf");
        screen.press("Down Return Tab");
        screen.type("400");
    }

    /// Presses the keys, then one for each box that comes.
    void go_through(const QString &keys, const QStringList &answers)
    {
        screen.press(keys);
        for (const QString &answer : answers) {
            screen.wait_for(box);
            screen.press(answer);
        }
    }

    QTemporaryDir folder;
    const QString log = folder.filePath("programs.log");
    virtual_screen screen;
    QProcess hub;
};

/// The latest invoice in a database file: its number, then what was entered.
std::pair<QString, QString> latest_invoice(const QString &file)
{
    QString number, entered;
    EXPECT_TRUE(sqlca.connect({.file = file})) << file.toStdString();
    sqlca
        .select("SELECT jdhm, printf('%s|%s|%s|%s|%s|%s|%d|%s', shrmc, fhrmc, spfmc, dz, qtxm1, kpr, jshj / 10000, "
                "(SELECT group_concat(xmmc || (sjje / 10000), ' ') FROM t09fpmxqtxm1 f WHERE f.jdhm = i.jdhm)) "
                "FROM t09fpmx i ORDER BY kpsj DESC LIMIT 1")
        .into(number, entered);
    EXPECT_EQ(sqlca.text.toStdString(), "");
    sqlca.disconnect();
    return {number, entered};
}

} // namespace

TEST_F(installation, an_invoice_is_issued_printed_and_backed_up_by_keyboard_alone)
{
    log_in();
    expect_no_secret_in_processes();
    enter_invoice();
    go_through("alt+m", {"alt+y", "Return"});
    screen.wait_for(frame);
    go_through("alt+p", {"alt+y", "Return", "Return"});
    screen.wait_for(frame);
    go_through("alt+x alt+F4", {"alt+y"});
    if (!comes_true([] { return !rt::is_program_running("vorn09app").value_or(true); })) screen.fail("the freight client does not end");

    const auto [number, entered] = latest_invoice("database/vorn.db");
    EXPECT_EQ(
        entered.toStdString(),
        "颂垚建材集团有限公司|澄珀钢铁集团有限公司|澄珀钢铁集团有限公司|Beijing - Tianjin|Steel coils|林晓芸|6000|运费5600 装卸费400");
    EXPECT_EQ(latest_invoice("backup/backup.db"), std::pair(number, entered));

    QString on_disk;
    device::disk_file disk(device::disk_in_slot(device::tax_control_disk));
    disk.records().select("SELECT number || ' ' || state || ' ' || amount FROM invoice ORDER BY entry DESC LIMIT 1").fetch(on_disk);
    EXPECT_EQ(on_disk.toStdString(), number.toStdString() + " 00 540541");

    const QStringList pages = rt::files_in("print", "*.pdf");
    const QString page = run("pdftotext", {"-layout", folder.filePath("print/" + pages.value(0)), "-"});
    EXPECT_EQ(pages.size(), 1);
    for (const QString &text : QStringList {number, "颂垚建材集团有限公司", "澄珀钢铁集团有限公司", "运费", "5405.41", "陆仟元整"})
        EXPECT_TRUE(page.contains(text)) << text.toStdString() << " is missing on the page:\n" << page.toStdString();

    expect_no_secret_in_files();
    const QByteArray complaints = rt::read_file(log).value_or("");
    EXPECT_FALSE(complaints.contains("ERROR") || complaints.contains("runtime error")) << complaints.toStdString();
}

int main(int argc, char **argv)
{
    prctl(PR_CAPBSET_DROP, CAP_SYS_TIME); // run as root, the programs could set the machine's clock
    QCoreApplication application(argc, argv);
    testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}
