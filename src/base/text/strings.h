// Both string classes.
#pragma once

#include "base/text/string_a.h"
#include "base/text/string_u.h"
