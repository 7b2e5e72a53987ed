#include "platform/draw/paper.h"

namespace platform {

namespace {

thread_local PaperTexts* tCurrent = nullptr;

} // namespace

PaperTexts::PaperTexts(const Surface& surface)
    : mSurface(&surface)
    , mFormer(tCurrent)
{
    tCurrent = this;
}

PaperTexts::~PaperTexts()
{
    tCurrent = mFormer;
}

PaperTexts* PaperTexts::Of(const Surface* surface)
{
    return tCurrent && tCurrent->mSurface == surface ? tCurrent : nullptr;
}

} // namespace platform
