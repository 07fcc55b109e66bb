#pragma once

#include "runtime/windows/application.h"

/// The hub: operators log in here; administrators stay, all others go on to an issuing program.
class hubapp : public rt::application
{
public:
    hubapp();

private:
    void start();
};
