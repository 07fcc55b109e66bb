/*
 * Runs an ftapp and returns its result as the exit code.
 */
#include "ftapp/ftapp.h"

int main(int argc, char **argv) { return ftapp().run(argc, argv); }
