// Compares a long outcome with that of an earlier run, of which a file keeps only digests, one line for each name:
//
//     for (int seed = 1; seed <= 50; ++seed)
//         ExpectOutcome("rtf/outcomes.txt", "document " + std::to_string(seed), WriteAgain(MakeDocument(seed)));
//
// This notices what nobody meant to change, in cases that nobody has thought of. It says nothing about what is right:
// that is for other tests.
//
// An outcome that agrees is kept as a whole in build/outcomes/. So a failure can say what was expected, if the test has
// passed once in this copy of the project. After a change that is meant, RECORD=1 in the environment writes the lines
// of the file anew.
//
// Outcomes also show what libraries draw or answer. libraries.txt says with which versions those of a folder were
// recorded. On a machine with others, a test passes the first time, and is compared with that from then on.
#pragma once

#include <string>

// The file lies below tests/. The outcome consists of lines, of which a failure shows the first one that differs.
void ExpectOutcome(const std::string& file, const std::string& name, const std::string& outcome);

// A short name for bytes, such as the pixels of a picture, that belong to an outcome.
std::string DigestOf(const void* bytes, size_t size);
