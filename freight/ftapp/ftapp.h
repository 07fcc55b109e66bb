#pragma once

#include "runtime/windows/application.h"

#include <optional>

/// The freight client.
class ftapp : public rt::application
{
public:
    ftapp();

private:
    void start(const QString &commandline);

    std::optional<rt::single_instance> running;
};
