#pragma once

#include "ftbatch/invoice_batch.h"
#include "ftcommon/issuing/invoice_in_hand.h"
#include "ftcommon/issuing/invoice_issue.h"
#include "ftcommon/issuing/invoice_rules.h"

/// What became of one invoice of a run.
struct batch_outcome
{
    QString reason;                          ///< why it was not issued, or a warning that came with it
    std::optional<invoice_number> issued {}; ///< under which it stands on the disk
    bool is_lost = false;                    ///< it stands on the disk alone, and has ended the run
};

/// Issues invoices of a batch one after the other, each under the disk's next number. The batch stays as it is.
/// Opens no window of its own, but a disk that has to be opened again may ask for its PIN.
class batch_run
{
public:
    /// Reads the tax rates that the disk has now; they hold for the whole run.
    batch_run(const invoice_batch &batch, invoice_rules rules);

    batch_outcome issue(const invoice_number &listed);
    /// The main row of the latest invoice, as its checks left it.
    const rt::store &latest() const { return hand_.main; }

private:
    invoice_rules::outcome check();
    invoice_rules::outcome take_next_number();

    const invoice_batch &batch_;
    const invoice_rules rules_;
    invoice_in_hand hand_;
    invoice_issue issuing_;
    nvo_fpmx2skpxx iuo_skpxx;
    std::optional<QString> ended_by_; ///< the reason of all that follow
};
