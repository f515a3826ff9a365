// What nearly every test needs. Files still include what they use.

// clang-format off: Standard.h must be the first to include <algorithm>.
#include "Kernel.h"
// clang-format on

#include <gmock/gmock.h>
#include <gtest/gtest.h>
