// Both string classes.
#pragma once

#include "base/string_a.h"
#include "base/string_u.h"
