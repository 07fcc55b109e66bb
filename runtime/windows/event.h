#pragma once

#include <QString>

#include <functional>
#include <type_traits>
#include <vector>

namespace rt {

class window;

/// Whatever raises events: a window, a control, a menu, the application.
class event_source
{
public:
    explicit event_source(QString own_name) : own_name_(std::move(own_name)) {}
    virtual ~event_source();
    event_source(const event_source &) = delete;
    event_source &operator=(const event_source &) = delete;

    const QString &own_name() const { return own_name_; }
    /// The class of the window or menu it belongs to, for error records.
    virtual QString class_name() const = 0;
    /// The window it is or stands in, if any.
    virtual const window *home() const { return nullptr; }

    /// Queues f for the event loop, after the event that is running; dropped when this object has closed by then.
    void post(std::function<void()> f);

private:
    QString own_name_;
};

/// A run-time error as the application's `systemerror` event finds it in `rt::error`.
struct error_record
{
    int number = 0;
    QString text;
    QString window; ///< class of the window or menu
    QString object;
    QString event;
    int line = 0;
};
extern error_record error;

/// An error that names its place; any other exception ends in `systemerror` too.
class runtime_error : public std::exception
{
public:
    runtime_error(int number, const QString &text, int line = 0) : number(number), line(line), text_(text.toUtf8()) {}
    const char *what() const noexcept override { return text_.constData(); }

    const int number;
    const int line;

private:
    QByteArray text_;
};

/// Keeps track of the events that are running, innermost last.
class running_event
{
public:
    running_event(const event_source *source, const char *name);
    ~running_event();
};

/// A list of handlers, run in the order in which they were added. A handler may take fewer arguments than
/// the event has (none), and may return a result: the last one given counts.
template <class... Args>
class event
{
public:
    event(const event_source *source, const char *name) : source_(source), name_(name) {}
    event(const event &) = delete;

    template <class Handler>
    event &operator+=(Handler handler)
    {
        handlers_.push_back([handler = std::move(handler)](int &result, Args... args) mutable {
            if constexpr (std::is_invocable_v<Handler &, Args...>)
                keep(result, handler, args...);
            else
                keep(result, handler);
        });
        return *this;
    }

    bool has_handlers() const { return !handlers_.empty(); }

    /// Runs all handlers; 0 when none gave a result.
    int raise(Args... args) const
    {
        running_event running(source_, name_);
        int result = 0;
        for (std::size_t i = 0; i < handlers_.size(); ++i) handlers_[i](result, args...);
        return result;
    }

private:
    template <class Handler, class... Given>
    static void keep(int &result, Handler &handler, Given &...given)
    {
        if constexpr (std::is_void_v<std::invoke_result_t<Handler &, Given &...>>)
            handler(given...);
        else
            result = handler(given...);
    }

    const event_source *source_;
    const char *name_;
    std::vector<std::function<void(int &, Args...)>> handlers_;
};

} // namespace rt
