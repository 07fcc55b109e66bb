#pragma once

#include "runtime/windows/application.h"

/// The freight client.
class ftapp : public rt::application
{
public:
    ftapp();

private:
    void start(const QString &commandline);
};
