#include "tests/bench/measure.h"
