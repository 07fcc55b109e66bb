#pragma once

#include "ftcommon/issuing/invoice_issue.h"
#include "ftcommon/issuing/invoice_rules.h"
#include "outside/office/tax_office.h"
#include "outside/switchboard/switchboard.h"
#include "tests/freight/local_database.h"

inline rt::decimal amount(const QString &text) { return rt::decimal::parse(text); }

/// An invoice as an operator leaves it, with the rules for it.
struct entered_invoice
{
    rt::store main {"d_fpzf_zfzz"}, fee_items {"d_fpzf_zfzz_qtxm1"}, second_items {"d_fpzf_zfzz_qtxm2"};
    const invoice_stores invoice {main, fee_items, second_items};
    const invoice_rules rules;

    /// Each fee row is 100 yuan with tax.
    void enter(const QString &code, const QString &number, const QDateTime &time, const QStringList &fees)
    {
        start_invoice(invoice, code, number, time);
        for (const auto &[column, text] : {std::pair("spfmc", "受票方"),
                                           {"spfsbh", "110108000000001"},
                                           {"shrmc", "收货人"},
                                           {"shrsbh", "110108000000002"},
                                           {"fhrmc", "发货人"},
                                           {"fhrsbh", "110108000000003"},
                                           {"dz", "北京－上海"}})
            main.set(1, column, text);
        main.set(1, "slv", 11);
        for (long row = 1; row <= fees.size(); ++row) {
            if (row > 1) fee_items.insert_row();
            fee_items.set(row, "xmmc", fees[row - 1]);
            fee_items.set(row, "sjje", 100);
        }
    }

    /// "message @ grid row column", with "locked" or "exit" for a refusal that leads to no field.
    QString told(const invoice_rules::outcome &refused) const
    {
        if (!refused) return "";
        const QString grid = refused->grid == &main ? "main" : refused->grid == &fee_items ? "fees" : "";
        const QString place = refused->stop  ? "locked"
                            : refused->leave ? "exit"
                                             : grid + QString(" %1 ").arg(refused->row) + refused->column;
        return refused->message + " @ " + place;
    }
};

/// A client whose operator may issue: its tables stand, a disk with 100 blank invoices is logged in to and its rates are
/// read. The disk's next invoice is entered.
class issuing_client : public local_database, protected entered_invoice
{
protected:
    issuing_client()
    {
        rt::testing::set_clock(QDateTime(QDate(2013, 5, 20), QTime(10, 30)));
        EXPECT_TRUE(database.of_database_create(gstr_datastore));
        disk = office.demo().tax_control;
        gs_skpbh = disk;
        gs_skpkl = "88888888";
        gs_yhmc = "王五";
        gl_fpsyzs = gl_bssyts = 0;
        log_in();
        enter_next();
    }

    void log_in()
    {
        nvo_skpcmd().of_public_opendisk_lg(tax_control_disk, false);
        EXPECT_TRUE(gb_skcsp_link);
        EXPECT_TRUE(service.of_read_skp_szsm(true, gstr_datastore.ds_slv, true, info));
    }

    void enter_next(const QStringList &fees = {"运费"})
    {
        QString code, number;
        QDateTime day, time;
        EXPECT_TRUE(service.of_read_skp_fphm(true, code, number, true, info));
        EXPECT_TRUE(service.of_read_skp_time(true, day, time, true, info));
        enter(code, number, time, fees);
    }

    tax_office office;
    nvo_fpmx2skpxx service;
    QString disk, info;
};
