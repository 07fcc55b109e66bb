#pragma once

#include "runtime/windows/event.h"
#include "runtime/windows/registry.h"

#include <functional>
#include <memory>
#include <optional>

namespace rt {

/// Holds a name for this user and installation directory while it lives. Made from `create` on, not earlier.
class single_instance
{
public:
    /// The first one leaves its note for the others.
    explicit single_instance(const QString &name, const QString &note = {});
    ~single_instance();

    bool is_first() const;
    QString note_of_first() const;
    /// Asks the process that holds the name to show its frame maximised; without a frame yet it does nothing. False when it
    /// shows its windows on another display, which the operator does not see from here.
    bool raise_first() const;

private:
    struct guard;
    std::unique_ptr<guard> guard_;
};

/// A program's application object. It ends when `open` has returned and no window is open.
class application : public event_source
{
public:
    explicit application(const QString &name);
    ~application() override;

    event<> create {this, "create"};
    event<QString> open {this, "open"}; ///< with the launch argument, whole
    event<> destroy {this, "destroy"};
    event<> systemerror {this, "systemerror"}; ///< `rt::error` tells what happened

    int run(int argc, char **argv);

    QString class_name() const override { return own_name(); }

    /// Lets the next copy of the program start while this one has something left to do.
    static void make_way();

protected:
    std::optional<single_instance> running; ///< of a program that runs only once
    bool reads_standard_input = false;      ///< for the launch argument, when the command line has none
};

/// Ends the program at once; no further event of any window runs.
[[noreturn]] void halt();

/// Tips show while this test holds.
void show_tips_while(std::function<bool()> test);

} // namespace rt
