/*
 * Runs the hub's application object and returns its result as exit code.
 */
#include "hubshell/hubapp.h"

int main(int argc, char **argv) { return hubapp().run(argc, argv); }
