/*
 * Checks how transfer_control unpacks archives, downloads over http and https and posts requests,
 * and what the exchange server answers. The fixture owns a session, in whose folder the relative
 * paths of the tests lie, and the control under test. Servers come from running_server, from
 * slow_server below or from the server program itself. Many tests put "old" into a target, or list
 * the names in the folder, and compare after a failure, because a failed transfer has to leave
 * things as they were.
 */
#include "outside/office/tax_office.h"
#include "outside/server/business_desk.h"
#include "outside/transfer/archive.h"
#include "outside/transfer/transfer_control.h"
#include "runtime/core/text.h"
#include "runtime/testing/testing.h"
#include "tests/failing_drive.h"
#include "tests/outside/running_server.h"

#include <QCryptographicHash>
#include <QDirIterator>
#include <QProcess>
#include <QSemaphore>
#include <QTcpServer>
#include <QTcpSocket>
#include <QThread>

#include <sys/stat.h>

namespace {

/// Answers one request part by part, until all is sent or the client has gone.
class slow_server
{
public:
    // The listener and its socket are created, used and destroyed inside the thread's function, as
    // Qt ties them to the thread that made them. They work with blocking calls, so the thread
    // needs no event loop.
    slow_server(const QByteArray &part, int parts, int pause_ms)
        : thread_(QThread::create([=, this] {
              QTcpServer listener;
              EXPECT_TRUE(listener.listen(QHostAddress::LocalHost));
              port = listener.serverPort();
              // Released only after `port` is written: the constructor waits for it, and so nobody
              // can read the port while it is still 0.
              is_ready_.release();
              // A failed assertion returns from this function only, which ends the thread and lets
              // the destructor go on.
              ASSERT_TRUE(listener.waitForNewConnection(patience_ms));
              QTcpSocket &client = *listener.nextPendingConnection();
              client.waitForReadyRead(patience_ms);
              client.write("HTTP/1.0 200 OK\r\n\r\n");
              // A client that hangs up makes write() or waitForBytesWritten() fail, which ends the
              // loop before all parts are sent.
              for (int sent = 0; sent < parts && client.write(part) > 0 && client.waitForBytesWritten(patience_ms); ++sent)
                  QThread::msleep(pause_ms);
              client.disconnectFromHost();
              // The socket may be closed already, when nothing was left to send; only one that is
              // still closing can be waited for.
              if (client.state() == QAbstractSocket::ClosingState) client.waitForDisconnected(patience_ms);
          }))
    {
        // Started here rather than in the initializer list, so that the semaphore and the port
        // exist before the thread touches them.
        thread_->start();
        is_ready_.acquire();
    }
    // Waits for the thread, which still uses the members. If no client ever came, this takes until
    // the patience of 30 seconds is over.
    ~slow_server() { thread_->wait(); }

    int port = 0;

private:
    static constexpr int patience_ms = 30'000;
    QSemaphore is_ready_;
    const std::unique_ptr<QThread> thread_;
};

class transfer : public testing::Test
{
protected:
    // Overwrites in.zip with these bytes and unpacks it into temp, so each call is a new attempt
    // on whatever the last one left there.
    bool unpack(const QByteArray &zip, const QString &password = "")
    {
        EXPECT_TRUE(rt::write_file("in.zip", zip));
        return control.extracefile("in.zip", "temp", password);
    }

    // Sorted, because QDirIterator promises no order. Hidden and System are needed to see dot
    // files and links that lead nowhere. It tells of names alone, so a changed content has to be
    // checked separately.
    QStringList all_files() const
    {
        QStringList names;
        for (QDirIterator file(session.folder(), QDir::AllEntries | QDir::NoDotAndDotDot | QDir::Hidden | QDir::System,
                               QDirIterator::Subdirectories);
             file.hasNext();)
            names << file.next();
        names.sort();
        return names;
    }

    // A file that cannot be read gives "none", which keeps it apart from an empty one.
    static QByteArray content(const QString &file) { return rt::read_file(file).value_or("none"); }
    static QByteArray file_in(const QString &zip, const QString &name)
    {
        return archive::file_in(content(zip), name, 1 << 20).value_or("none");
    }

    // The name and the ID inside are given separately, so that a test can make them disagree:
    // kj_1.0_1.1.zip goes with the ID 1.1, and the last test puts 1.0 into it.
    static void put_package(const QString &name, const QByteArray &id)
    {
        rt::make_folder("office/packages");
        rt::write_file("office/packages/" + name, archive::packed({{"ini/vornkj.xml", "<P><Data name=\"ID\" value=\"" + id + "\"/></P>"}}));
    }

    // Declared before the control, so it is set up first and taken down last.
    rt::testing::session session;
    transfer_control control;
};

TEST_F(transfer, a_hostile_archive_changes_nothing)
{
    rt::make_folder("temp/folder");
    rt::make_folder("ini");
    rt::write_file("temp/good", "old");
    // Both files are made before the names are listed: unpack() writes in.zip anyway, and
    // beside.unpacking stands outside temp, where no tidying up may reach it.
    rt::write_file("in.zip", "");
    rt::write_file("beside.unpacking", "");
    running_server::set_transfer("UnpackMegabytes", "1");
    const QStringList before = all_files();
    const QByteArray large(2 << 20, 'x');
    // The bad entry comes last, behind one that would replace a file and one that would make
    // folders. Unpacking that writes as it reads would have changed both by the time it meets the
    // bad one.
    const auto after_good = [](const archive::entry &bad) { return archive::packed({{"good", "new"}, {"deep/er/file", "new"}, bad}); };

    // The end record of a zip takes 22 bytes without a comment, so cutting off 30 removes it and a
    // piece of the directory before it.
    std::vector<QByteArray> hostile {"", "no archive", after_good({"x", "x"}).chopped(30)};
    // Ways out of the folder, with either slash and with a drive, then names that clash: GOOD and
    // ./good with the first entry, good/x with a file used as a folder, folder with a real one,
    // good.unpacking with a name used while unpacking.
    for (const QString name :
         {"../x", "a/../../x", "..\\x", "/x", "\\x", "C:x", "GOOD", "./good", "good/x", "folder", "good.unpacking", "."})
        hostile.push_back(after_good({name, "x"}));
    // 32,000 times two characters and one more make 64,001, which still fits the 16-bit name
    // length of a zip but is far too long for a path.
    hostile.push_back(after_good({QString("a/").repeated(32'000) + "x", "x"}));
    // 0120777 is the Unix mode of a symbolic link, whose target here is the folder above.
    hostile.push_back(after_good({"link", "..", 0120777}));
    hostile.push_back(after_good({"large", large}));
    // Sizes stand in a zip with the low byte first: 00 00 20 00 is 2,097,152, the true size, and
    // 00 00 01 00 is 65,536, which would pass the limit of one megabyte. The length of 4 is given
    // because the bytes contain zeros.
    hostile.push_back(after_good({"lies about its size", large}).replace(QByteArray("\0\0\x20\0", 4), QByteArray("\0\0\x01\0", 4)));
    QByteArray damaged = after_good({"damaged", "some text that is packed"});
    // The name has 7 letters, so 12 from its start is 5 bytes past its end, in the packed data
    // when no extra field lies between. One bit is turned.
    damaged[damaged.indexOf("damaged") + 12] ^= 1;
    hostile.push_back(damaged);

    for (std::size_t i = 0; i < hostile.size(); ++i) {
        EXPECT_FALSE(unpack(hostile[i])) << i;
        EXPECT_EQ(all_files(), before) << i;
        EXPECT_EQ(content("temp/good"), "old") << i;
    }
}

TEST_F(transfer, an_archive_with_a_password_opens_with_that_alone)
{
    // Made by a zip program: a stored and a packed file under the password "word", and one without.
    const QByteArray zip = QByteArray::fromBase64(
        "UEsDBAoACQAAAEVpml3sGiEiFwAAAAsAAAAEAAAAbm90ZRrax/EO5FoYkJf1zau8LFX/Msu1iqZeUEsHCOwaISIXAAAACwAAAFBLAwQUAAkACABtaZpdVVR57CEA"
        "AAB4BQAABAAAAGxvbme1K207IgTWtDJkIUgOWabrfsSPeC1C85AVAuf/Ar/BYiFQSwcIVVR57CEAAAB4BQAAUEsDBAoAAAAAAG5pml2kg3CkBAAAAAQAAAAFAAAA"
        "cGxhaW5vcGVuUEsBAh4DCgAJAAAARWmaXewaISIXAAAACwAAAAQAAAAAAAAAAQAAAKSBAAAAAG5vdGVQSwECHgMUAAkACABtaZpdVVR57CEAAAB4BQAABAAAAAAA"
        "AAABAAAApIFJAAAAbG9uZ1BLAQIeAwoAAAAAAG5pml2kg3CkBAAAAAQAAAAFAAAAAAAAAAEAAACkgZwAAABwbGFpblBLBQYAAAAAAwADAJcAAADDAAAAAAA=");
    // "Word" differs from the right password in the case of one letter only.
    for (const char *wrong : {"", "Word"}) EXPECT_FALSE(unpack(zip, wrong));
    EXPECT_EQ(rt::files_in("temp", "*"), QStringList());
    ASSERT_TRUE(unpack(zip, "word"));
    EXPECT_EQ(content("temp/note") + content("temp/plain"), "secret textopen");
    EXPECT_EQ(content("temp/long"), QByteArray("运费 ").repeated(200));

    // The files are in place from the good attempt, so whether a damaged archive is refused or
    // still unpacks, the contents must read the same. Only a wrong or half-written file would
    // show.
    for (qsizetype at = 0; at < zip.size(); at += 7) {
        QByteArray damaged = zip;
        damaged[at] ^= 0x55;
        unpack(damaged, "word"); // many bytes do not matter
        EXPECT_EQ(content("temp/note") + content("temp/plain"), "secret textopen") << at;
        EXPECT_EQ(content("temp/long"), QByteArray("运费 ").repeated(200)) << at;
    }
}

TEST_F(transfer, names_in_an_archive_may_be_in_gbk)
{
    // The two characters take four bytes in GBK, as many as "NAME", so the lengths in the headers
    // stay right. The replacement changes the name in each place where it stands.
    ASSERT_TRUE(unpack(archive::packed({{"NAME.txt", "x"}}).replace("NAME", rt::to_gbk("说明"))));
    EXPECT_EQ(content("temp/说明.txt"), "x");
}

TEST_F(transfer, unpacking_replaces_a_running_program_and_takes_only_the_right_to_execute)
{
    rt::make_folder("temp/Bin");
    // cat without arguments reads its input until that ends, so it keeps running from this file.
    // Linux refuses to write into a program that runs, hence the new one has to take its name as
    // another file.
    ASSERT_TRUE(QFile::copy("/bin/cat", rt::path("temp/Bin/Program")));
    rt::write_file("temp/Bin/left.unpacking", "by a killed attempt");
    QProcess running;
    running.start(rt::path("temp/Bin/Program"), QStringList());
    ASSERT_TRUE(running.waitForStarted());

    // The first name differs in case and slash from Bin/Program and must still find it. Its mode
    // 0106777 adds set-user-ID and set-group-ID to all rights; 040755 is a folder and 0100666 a
    // plain file that everybody may write.
    ASSERT_TRUE(unpack(archive::packed({{"bin\\program", "new", 0106777}, {"空/", "", 040755}, {"data", "", 0100666}})));
    EXPECT_EQ(rt::files_in("temp/Bin", "*"), QStringList {"Program"});
    EXPECT_EQ(content("temp/Bin/Program"), "new");
    EXPECT_TRUE(QFileInfo(rt::path("temp/Bin/Program")).isExecutable());
    EXPECT_FALSE(QFile::permissions(rt::path("temp/data")) & (QFile::ExeOwner | QFile::WriteOther));
    EXPECT_TRUE(rt::folder_exists("temp/空"));
    constexpr int made_without_rights = 0;
    ASSERT_TRUE(unpack(archive::packed({{"Bin/Program", "newer", made_without_rights}})));
    EXPECT_TRUE(QFileInfo(rt::path("temp/Bin/Program")).isExecutable()) << "as the one before it";
    // The end of its input lets cat finish by itself; a normal exit shows that replacing its file
    // did not disturb it.
    running.closeWriteChannel();
    EXPECT_TRUE(running.waitForFinished() && running.exitStatus() == QProcess::NormalExit);
}

TEST_F(transfer, whoever_could_use_a_file_can_use_the_one_that_replaces_it)
{
    constexpr auto group = QFile::ReadGroup | QFile::WriteGroup | QFile::ExeGroup, others = QFile::ReadOther | QFile::ExeOther;
    // Leaves out the rights of the owner, and those of the current user that Qt reports besides.
    const auto shared = [=](const char *file) { return QFile::permissions(rt::path(file)) & (group | others); };
    rt::make_folder("temp");
    // Set-group-ID with all rights for owner and group and none for others.
    ASSERT_EQ(::chmod(qPrintable(rt::path("temp")), 02770), 0);
    for (const char *file : {"temp/program", "temp/settings"}) rt::write_file(file, "old");
    // chmod gives 0 or -1, so the sum is 0 only if both have worked.
    ASSERT_EQ(::chmod(qPrintable(rt::path("temp/program")), 0755) + ::chmod(qPrintable(rt::path("temp/settings")), 0660), 0);

    // This mask takes all rights of group and others from new files, so those expected below must
    // be set expressly. It holds for the whole process and is therefore put back before an
    // assertion can leave the test.
    const mode_t usual = ::umask(077);
    const bool is_unpacked = unpack(archive::packed({{"program", "new", 0100755}, {"settings", "new"}, {"note", "new"}}));
    ::umask(usual);
    ASSERT_TRUE(is_unpacked);
    EXPECT_EQ(shared("temp/program"), QFile::ReadGroup | QFile::ExeGroup | others);
    // The note replaces nothing, yet the group of this folder can read and write it and others
    // cannot.
    for (const char *file : {"temp/settings", "temp/note"}) EXPECT_EQ(shared(file), QFile::ReadGroup | QFile::WriteGroup) << file;
}

TEST_F(transfer, a_descriptor_is_replaced_when_the_drive_has_all_other_files)
{
    for (const char *folder : {"temp/ini", "temp/vorn09"}) rt::make_folder(folder);
    for (const char *file : {"temp/ini/vorn09.xml", "temp/vorn09/note"}) rt::write_file(file, "old");
    // Gives the content of the note, then of the descriptor, then "done" if unpacking reported
    // success. The contents are read while the drive still fails, and each call starts from what
    // the one before has left.
    const auto unpacked_on = [&](const QString &failing, failing_drive::loss what) {
        const failing_drive drive(rt::path(failing), what);
        const bool is_unpacked = unpack(archive::packed({{"ini/vorn09.xml", "new"}, {"vorn09/note", "new"}}));
        return content("temp/vorn09/note") + " " + content("temp/ini/vorn09.xml") + (is_unpacked ? " done" : "");
    };
    EXPECT_EQ(unpacked_on("temp/vorn09", failing_drive::loss::all), "old old");
    // The descriptor is the first entry of the archive but stays old, so it is not put in place
    // until the other file is.
    EXPECT_EQ(unpacked_on("temp/vorn09", failing_drive::loss::names), "new old");
    // The new contents are both there, but the result is still a failure.
    EXPECT_EQ(unpacked_on("temp/ini", failing_drive::loss::names), "new new");
    EXPECT_EQ(unpacked_on("disks", failing_drive::loss::all), "new new done");
}

TEST_F(transfer, https_wants_a_trusted_certificate_and_a_failure_leaves_the_target)
{
    running_server server;
    const auto get = [&](const QString &host, int port, const QString &object = "/download/upgrade.Zip") {
        return control.getssltofile(host, port, object, "got");
    };
    // Nothing is expected to answer on port 1, so the download works only if this variable is not
    // followed.
    qputenv("https_proxy", "http://127.0.0.1:1");
    EXPECT_TRUE(get(server.host, server.https_port));
    qunsetenv("https_proxy");
    EXPECT_TRUE(get("localhost", server.https_port));

    rt::write_file("got", "old");
    EXPECT_FALSE(get("other.localhost", server.https_port)); // the same server by a name that it does not bear
    // Cut to 16 bits this would be the right port again: 40000 + 65536 = 105536, which becomes
    // 40000.
    EXPECT_FALSE(get(server.host, server.https_port + 65536));
    EXPECT_FALSE(get(server.host, server.https_port, "/download/..%2Foffice.db"));
    EXPECT_FALSE(control.gethttptofile("file://" + rt::path("ini/config.ini"), "got"));
    // Shortens the wait for the reply that hangs.
    server.set_transfer("StallSeconds", "1");
    for (const QString fault : {"status", "close", "hang"}) {
        server.fault("index=" + fault + ":1");
        EXPECT_FALSE(get(server.host, server.https_port)) << fault.toStdString();
    }
    server.set_transfer("CaFile", "");
    EXPECT_FALSE(get(server.host, server.https_port));
    EXPECT_EQ(content("got"), "old");
}

TEST_F(transfer, a_reply_that_never_ends_trickles_or_cannot_be_kept_leaves_nothing)
{
    running_server::set_transfer("UnpackMegabytes", "1");
    running_server::set_transfer("StallSeconds", "1");
    rt::write_file("got", "old");
    const QStringList before = all_files();
    // Three halves exceed the limit of one megabyte; two reach it exactly and are accepted at the
    // end.
    const QByteArray half_a_megabyte(1 << 19, 'x');
    const auto get = [&](const QByteArray &part, int parts, int pause_ms) {
        const slow_server server(part, parts, pause_ms);
        return control.gethttptofile(QString("http://127.0.0.1:%1/").arg(server.port), "got");
    };
    EXPECT_FALSE(get(half_a_megabyte, 3, 0));
    // Each byte comes 200 ms after the last, well within the second allowed for a stall, but all
    // 50 take 10 seconds. Watching the gaps alone would let this through.
    EXPECT_FALSE(get("x", 50, 200));
    {
        const failing_drive full(session.folder());
        EXPECT_FALSE(get("x", 1, 0));
    }
    EXPECT_EQ(content("got"), "old");
    EXPECT_EQ(all_files(), before);
    running_server::set_transfer("StallSeconds", "30");
    EXPECT_TRUE(get(half_a_megabyte, 2, 0));
}

TEST_F(transfer, the_index_leads_to_each_package_with_its_digest)
{
    put_package("kj_1.0_1.1.zip", "1.1");
    running_server server;
    const QString prefix = QString("https://localhost:%1/download/").arg(server.https_port);
    ASSERT_TRUE(control.gethttptofile(prefix + "upgrade.Zip", "index"));
    ASSERT_TRUE(control.gethttptofile(prefix + "kj_1.0_1.1.zip", "package"));

    const auto md5 = [](const QByteArray &bytes) { return QCryptographicHash::hash(bytes, QCryptographicHash::Md5).toHex(); };
    const QString index = file_in("index", "Upgrade.Xml");
    EXPECT_TRUE(index.contains("<Configure Fplx=\"kj\">\r\n<Fplx ID=\"1.0\"><ID>1.1</ID>"));
    // The digest is taken twice: the hex MD5 of the package is put behind "kj", and the MD5 of
    // that text is what the index holds. The address repeats the host and port by which the client
    // asked.
    EXPECT_TRUE(index.contains("<URL>" + prefix + "kj_1.0_1.1.zip</URL><MD5>" + md5("kj" + md5(content("package")))))
        << index.toStdString();
}

TEST(business_request, holds_a_reports_invoices_as_they_were_signed)
{
    // Each pair is the value as it stands in the XML and as it must come out: entities are
    // resolved, while a character outside GB2312 has to survive the way through GBK.
    const std::pair<QByteArray, QByteArray> cases[] {{"0900 A镕", "0900 A镕"}, {"R&amp;D &lt;1", "R&D <1"}, {"", ""}};
    for (const auto &[written, invoices] : cases) {
        const QString document = R"(<business id="KPXXSC"><data name="fpmx" value="%1"/><data name="sq" value="7"/></business>)";
        const auto report = business_request::read(rt::to_gbk(document.arg(QString(written))));
        EXPECT_EQ(rt::from_gbk(report.invoices), QString(invoices));
        EXPECT_EQ(report.id + report.items["sq"], "KPXXSC7");
    }
}

TEST_F(transfer, the_server_refuses_with_its_codes)
{
    const QString disk = tax_office().demo().tax_control;
    running_server server;
    const auto from = [&](const QString &id, const QString &taxpayer) {
        return QString(R"(<business id="%1"><body skph="%2" nsrsbh="%3"/></business>)").arg(id, disk, taxpayer);
    };
    // The &#10; becomes a line feed, so the value of lgry holds a second line that looks like a
    // section of its own. The answer has to be the same 03 as for the request without these data.
    const QString two_sections = from("GPXPQQ", "110108123456789").replace("</business>", R"(
        <data name="fpdm" value="1100999999"/><data name="qshm" value="00000001"/><data name="fs" value="1"/>
        <data name="lgry" value="张三&#10;section=1100999998,00000001,100,张三"/></business>)");
    // clang-format off
    const std::pair<QString, QString> cases[] {
        {"<business id=\"XZPZWJ\"/>",       "00"},
        {from("JKHCQQ", "110108000000000"), "01"},
        {from("KPXXSC", "110108123456789"), "02"},
        {from("GPXPQQ", "110108123456789"), "03"},
        {two_sections,                      "03"},
        {"<business id=\"HQTZNR\"/>",       "04"},
        {"<business id=\"XZPZWJ\">",        "09"},
        {"",                                "09"},
    };
    // clang-format on
    for (const auto &[request, code] : cases) {
        // The request travels as a file within an archive, and the reply is an archive too, with
        // its code in Download.Xml in GBK.
        rt::write_text("request", request);
        ASSERT_TRUE(control.addonefile("request", "sent"));
        ASSERT_TRUE(control.postfileto80andsavefile(server.host, server.http_port, "/servlet/WsbsClient", "sent", "reply"));
        EXPECT_TRUE(rt::from_gbk(file_in("reply", "Download.Xml")).contains("\"returnCode\" value=\"" + code + "\""))
            << request.toStdString();
    }
}

TEST_F(transfer, the_program_names_its_ports_or_why_it_does_not_start)
{
    // A program that is still running after the 30 seconds of waitForFinished() gives -1, which no
    // case expects.
    const auto exit_code = [](const QStringList &arguments) {
        QProcess program;
        program.start(EXCHANGE_SERVER, arguments);
        return program.waitForFinished() ? program.exitCode() : -1;
    };
    QProcess program;
    program.start(EXCHANGE_SERVER, {"--http", "0", "--https", "0", "--fault", "index=status:1"});
    ASSERT_TRUE(program.waitForReadyRead());
    // The second word of the first line printed is the http port, which the system chose because 0
    // was asked for.
    const QString port = program.readLine().split(' ').value(1), index = "http://127.0.0.1:" + port + "/download/upgrade.Zip";
    // The fault is set for one request, so the first download fails and the next succeeds.
    EXPECT_FALSE(control.gethttptofile(index, "index"));
    EXPECT_TRUE(control.gethttptofile(index, "index"));

    // The first program still holds this port.
    EXPECT_EQ(exit_code({"--http", port, "--https", "0"}), 1);
    EXPECT_EQ(exit_code({"--fault", "index=unknown"}), 2);
    // The name promises 1.1 but the descriptor says 1.0, and the program must not start with such
    // a package.
    put_package("kj_1.0_1.1.zip", "1.0");
    EXPECT_EQ(exit_code({"--http", "0", "--https", "0"}), 1);
    program.kill();
    program.waitForFinished();
}

} // namespace
