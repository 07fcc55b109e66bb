#pragma once

#include "runtime/windows/event.h"
#include "runtime/windows/units.h"

#include <memory>
#include <optional>

class QWidget;

namespace rt {

class host;
class window;

enum class alignment { left, centre, right };
enum class border { none, line, lowered, raised };

/// What differs from a control kind's defaults. Colours are the numbers of `rt::colour`.
struct look
{
    QString tag {};
    std::optional<int> tooltiptype {}; ///< 0: no tip
    int tab = 0;                       ///< 0: no tab stop
    bool enabled = true;
    bool visible = true;
    bool on_top = false;
    std::optional<alignment> align {};
    std::optional<QString> face {};
    std::optional<int> size {}; ///< in points
    std::optional<bool> bold {};
    bool italic = false;
    bool underline = false;
    std::optional<long> colour {};
    std::optional<long> background {};
    std::optional<rt::border> border {};

    // buttons and pictures
    QString picture {};
    bool original_size = false;
    bool hand_pointer = false;
    // check boxes and radio buttons
    bool checked = false;
    // edits and lists
    int limit = 0; ///< in characters; 0: none
    bool password = false;
    bool display_only = false;
    bool horizontal_scroll = false;
    bool vertical_scroll = false;
    bool sorted = false;
    bool editable = false;
    bool several = false; ///< several items can be selected
    // edit masks
    QString mask {};
    bool spin = false;
    bool auto_skip = false;
    // lines
    int pen = 1; ///< in pixels
    // grids
    QString title {};
};

/// Colour numbers: red in the low byte; 134217728 + n is system colour n.
namespace colour {
constexpr long red = 255;
constexpr long dark_red = 128;
constexpr long white = 16777215;
constexpr long black = 0;
constexpr long button_face = 67108864;
constexpr long window_text = 33554432;
constexpr long window_background = 1073741824;
constexpr long link = 11034396;
constexpr long transparent = 536870912;
} // namespace colour

/// The base of all controls.
class control : public event_source
{
public:
    ~control() override;

    event<> constructor {this, "constructor"};
    event<> getfocus {this, "getfocus"};
    event<> losefocus {this, "losefocus"};

    QString class_name() const override; ///< of the window it stands in
    window &host_window() const;
    const window *home() const override { return &host_window(); }
    host &parent() const;

    virtual QString text() const { return text_; } ///< as written, "&" included
    void set_text(const QString &text);
    bool is_enabled() const; ///< its own state, whatever the host's
    void enable(bool on = true);
    void disable() { enable(false); }
    bool is_visible() const;
    void show(bool on = true);
    void hide() { show(false); }
    place where() const;
    virtual void set_place(place where);
    void move(int x, int y);
    void resize(int width, int height);
    const QString &tag() const { return tag_; }
    void set_tag(const QString &tag) { tag_ = tag; }
    virtual void set_focus();
    bool has_focus() const;
    void set_colour(long colour);
    void set_background(long colour);
    void set_bold(bool on);
    void set_font(const QString &face, int points);
    void bring_to_front();

    /// Gives it its state, flags, place, text and tag anew; a place without a size leaves it where it stands.
    void set_up(place at, const QString &text, const look &with);

    int tab_order() const { return tab_; } ///< 0: no tab stop
    /// Whether the key is the control's own business, so that its window does not hear of it.
    virtual bool keeps_key(int /*key*/, int /*modifiers*/) const { return false; }
    /// Hears of any other key before its window does; 1: that is the end of it.
    virtual int take_key(int /*key*/, int /*modifiers*/) { return 0; }
    virtual bool has_accelerator() const { return false; } ///< whether "&" in its text marks one
    QWidget *widget() const { return widget_; }
    /// The control that a widget of the toolkit belongs to, the innermost one; none outside all controls.
    static control *of(const QWidget *widget);

protected:
    control(host *where, const QString &own_name, place at, const QString &text, const look &with);
    /// Called by each kind's constructor: places the toolkit's widget and gives it the look.
    void adopt(QWidget *widget, const look &with);
    virtual void text_changed() {}
    /// What single kinds add to the look: limits, marks, masks.
    virtual void take_flags(const look &) {}
    /// Keeps the text that the operator typed, without telling the widget.
    void keep_text(const QString &text) { text_ = text; }

private:
    friend class window;
    host *parent_;
    QWidget *widget_ = nullptr;
    QString text_;
    QString tag_;
    place where_;
    int tab_;
    bool visible_;
    bool enabled_;
};

} // namespace rt
