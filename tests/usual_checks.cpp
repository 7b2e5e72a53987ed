#include "tests/usual_checks.h"

USUAL_CHECKS()
