/*
 * Starts the whole program with launch arguments and lets a presser work through the frame's menu
 * and the windows' buttons, with an empty database, with invoices and with the disks gone. Each
 * test prepares its data first, then calls start() and press_all().
 */
#include "ftapp/ftapp.h"
#include "ftcommon/settings/nvo_profile.h"
#include "ftcommon/suite/launch_argument.h"
#include "outside/device/disk_file.h"
#include "tests/freight/reporting_client.h"
#include "tests/menu_windows.h"
#include "tests/outside/running_server.h"

using namespace rt::testing;

namespace {

/// No button may crash, hang or raise a run-time error, whatever it finds.
class every_button : public reporting_client
{
protected:
    void start()
    {
        rt::sqlca.disconnect();
        rt::make_folder("backup");
        nvo_profile().of_vorn_write_backuppath(rt::path("backup"));
        app.open.raise(launch_argument {.yhid = "OP1", .yhmc = "王五", .yhkl = "Secret1", .skpbh = disk, .skpkl = "88888888"}.to_text());
        settle();
    }

    void press_all()
    {
        presser.go_through(rt::frame()->menu()->bar());
        // An empty message would mean an error path that lost its text; the count guards against a
        // run that reached hardly anything.
        EXPECT_FALSE(messages().contains("")) << "a box without words";
        EXPECT_GT(presser.buttons_pressed(), 50);
    }

    ftapp app;
    const running_server server;
    button_presser presser;
};

TEST_F(every_button, without_invoices)
{
    start();
    press_all();
}

TEST_F(every_button, with_invoices)
{
    for (const int day : {20, 25}) {
        go_to(5, day);
        issue();
    }
    start();
    press_all();
}

TEST_F(every_button, with_the_disks_pulled_out)
{
    issue();
    start();
    // Pulled out after start(), so that the program has already logged in.
    office.unplug(device::disk_in_slot(device::transfer_disk));
    office.unplug(disk);
    press_all();
}

} // namespace
