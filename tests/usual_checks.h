// Declares gtest's printers for common types. They are compiled once, in usual_checks.cpp, and not in each test file.
#pragma once

#include <gtest/gtest.h>

#include <iosfwd>
#include <string>
#include <vector>

namespace client {

// Spares the test files the work of instantiating gtest's printers for common types, and declares
// how the client's strings are printed. The one macro serves both sides: with `extern` it only
// promises the instantiations, and with an empty argument, in usual_checks.cpp, it makes them. The
// strings need only forward declarations, as PrintTo takes them by reference.
class C_StringA;
class C_StringU;
// gtest finds these by argument-dependent lookup, so they must stay in the namespace of the string
// classes.
void PrintTo(const C_StringA& text, std::ostream* out);
void PrintTo(const C_StringU& text, std::ostream* out);

} // namespace client

// A type added here is both declared and instantiated, so the two lists cannot drift apart. The
// last entry names an internal function of gtest, whose signature must match exactly.
#define USUAL_CHECKS(KIND)                                                                                             \
    KIND template std::string testing::PrintToString(int const&);                                                      \
    KIND template std::string testing::PrintToString(unsigned const&);                                                 \
    KIND template std::string testing::PrintToString(long const&);                                                     \
    KIND template std::string testing::PrintToString(unsigned long const&);                                            \
    KIND template std::string testing::PrintToString(bool const&);                                                     \
    KIND template std::string testing::PrintToString(double const&);                                                   \
    KIND template std::string testing::PrintToString(char const* const&);                                              \
    KIND template std::string testing::PrintToString(char16_t const* const&);                                          \
    KIND template std::string testing::PrintToString(void const* const&);                                              \
    KIND template std::string testing::PrintToString(std::nullptr_t const&);                                           \
    KIND template std::string testing::PrintToString(std::string const&);                                              \
    KIND template std::string testing::PrintToString(std::u16string const&);                                           \
    KIND template std::string testing::PrintToString(std::vector<int> const&);                                         \
    KIND template std::string testing::PrintToString(std::vector<std::string> const&);                                 \
    KIND template testing::AssertionResult testing::internal::CmpHelperOpFailure(char const*, char const*, int const&, \
                                                                                 int const&, char const*);

// This stands outside the namespace `client`, because templates of `testing` can't be explicitly
// instantiated from within an unrelated namespace.
USUAL_CHECKS(extern)
