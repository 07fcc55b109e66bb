/*
 * Declares the client's application object on top of the runtime's, with a private start that
 * takes the command line.
 */
#pragma once

#include "runtime/windows/application.h"

struct launch_argument;

/// The freight client.
class ftapp : public rt::application
{
public:
    ftapp();

private:
    void start(const QString &commandline);
    bool is_only_client_for(const launch_argument &session);
};
