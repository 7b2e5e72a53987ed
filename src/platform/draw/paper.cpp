/*
 * Keeps the innermost PaperTexts of each thread in a thread-local pointer, so they must be
 * destroyed in the reverse order of their creation.
 */
#include "platform/draw/paper.h"

namespace platform {

namespace {

thread_local PaperTexts* tCurrentPaper = nullptr;

} // namespace

PaperTexts::PaperTexts(const Surface& surface)
    : mSurface(&surface)
    , mFormer(tCurrentPaper)
{
    tCurrentPaper = this;
}

PaperTexts::~PaperTexts()
{
    tCurrentPaper = mFormer;
}

PaperTexts* PaperTexts::Of(const Surface* surface)
{
    return tCurrentPaper && tCurrentPaper->mSurface == surface ? tCurrentPaper : nullptr;
}

} // namespace platform
