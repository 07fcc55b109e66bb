#include "ftcatalog/w_cyxx_nsrsbh.h"

#include "globals.h"
#include "runtime/core/text.h"
#include "runtime/windows/dialogs.h"

static constexpr const char *is_bmmc = "客户编码";

w_cyxx_nsrsbh::w_cyxx_nsrsbh() : w_saved_list("w_cyxx_nsrsbh", is_bmmc, 4426, saved_table::parties(), "w_cyxx_nsrsbh_zjxg")
{
    list_in(dw_bm);
    tv_bm.clicked += [this](long item) { show_row_of(item); };
}

static const rt::registered<w_cyxx_nsrsbh> registration("w_cyxx_nsrsbh");

/// Here both buttons stay within reach after a party was added.
void w_cyxx_nsrsbh::add()
{
    const bool could_modify = cb_modify.is_enabled();
    if (!edit("1")) return;
    cb_del.enable(dw_bm.row_count() > 0);
    cb_modify.enable(could_modify);
}

void w_cyxx_nsrsbh::hand_back(const str_xmlb &picked)
{
    gstr_datastore.s_nsrmc = picked.nsrmc;
    gstr_datastore.s_nsrsbh = picked.nsrsbh;
}

QString w_cyxx_nsrsbh::log_page() const { return is_bmmc; }

// --- The tree. The rows stand by their codes: first those given by the operator, in digits, then those that invoices brought.

QString w_cyxx_nsrsbh::code_at(long row) const { return rt::trim(dw_bm.text(row, "bm")); }

static bool is_given(const QString &code) { return !code.isEmpty() && code[0] >= u'0' && code[0] <= u'9'; }

void w_cyxx_nsrsbh::wf_make_treeview()
{
    const rt::wait_pointer waiting;
    tv_bm.remove(0);
    const long first_temporary = nest_given_codes();
    if (first_temporary > dw_bm.row_count()) return;
    const long temporary = tv_bm.insert_last(0, "临时编码");
    for (long row = first_temporary; row <= dw_bm.row_count(); ++row) tv_bm.insert_last(temporary, code_at(row));
}

/// A code goes below the one before it if it contains that, else below the nearest of that one's ancestors that it contains.
long w_cyxx_nsrsbh::nest_given_codes()
{
    if (!is_given(code_at(1))) return 1;
    struct step
    {
        QString code;
        long item;
    };
    std::vector<step> path {{"", tv_bm.insert_last(0, is_bmmc)}};
    long row = 1;
    for (QString code; is_given(code = code_at(row)); ++row) {
        while (!code.contains(path.back().code)) path.pop_back();
        path.push_back({code, tv_bm.insert_last(path.back().item, code)});
    }
    tv_bm.expand(path.front().item);
    return row;
}

void w_cyxx_nsrsbh::show_row_of(long item)
{
    tv_bm.select(item);
    show_entry(tv_bm.label(item));
}
