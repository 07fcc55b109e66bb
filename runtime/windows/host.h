#pragma once

#include <vector>

class QWidget;

namespace rt {

class control;
class window;

/// Where controls stand: a window, a panel or a tab's page.
class host
{
public:
    virtual ~host() = default;
    virtual window &host_window() = 0;
    virtual QWidget *host_widget() = 0;

    const std::vector<control *> &controls() const { return controls_; } ///< in creation order

private:
    friend class control;
    std::vector<control *> controls_;
};

} // namespace rt
