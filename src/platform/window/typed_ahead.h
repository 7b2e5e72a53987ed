// What the user does while the program is busy waits, keeps its order, and is for the window in which he did it.
#pragma once

namespace platform {

// Drops what waits for the windows of this thread, and what the user goes on doing there until he pauses: else the end
// of his sentence would land in another field, or press a button.
void DropInput();
// The same, where the user is typing: what he types is for something that is there no more, or has been covered.
void DropTyping();

// What comes up or moves in its scope does not follow from what the user did: nothing of that is for it.
class SurpriseScope
{
public:
    SurpriseScope();
    ~SurpriseScope();
    SurpriseScope(const SurpriseScope&) = delete;
    SurpriseScope& operator=(const SurpriseScope&) = delete;

private:
    const bool mbFormer;
};

} // namespace platform
