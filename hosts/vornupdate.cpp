/*
 * Runs an upapp and returns its result as the exit code.
 */
#include "upmain/upapp.h"

int main(int argc, char **argv) { return upapp().run(argc, argv); }
