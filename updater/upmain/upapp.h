#pragma once

#include "runtime/windows/application.h"

/// The updater: upgrades the installation once, and runs until its frame is closed.
class upapp : public rt::application
{
public:
    upapp();

private:
    void start();
};
