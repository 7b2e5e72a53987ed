// Memory through which the clients on one desktop tell each other of a drag: who drags, who takes, what came of it,
// and which picture goes with the mouse.
#pragma once

#include "base/records/buffer.h"

#include <optional>

namespace client {

// Lives as long as the drag, in the client that it began in.
class C_CutDrag
{
public:
    C_CutDrag();
    ~C_CutDrag();
    C_CutDrag(const C_CutDrag&) = delete;
    C_CutDrag& operator=(const C_CutDrag&) = delete;

    // What the server told the client in which the data were dropped.
    std::optional<C_Buffer> GetResult() const;

private:
    HANDLE mMapping;
};

int32_t GetDragSourceProcess();                         // 0 when another program drags
int32_t GetDropTargetProcess();                         // -1 without a drag
void AnnounceDropTarget();                              // this process
void SetCutDragResult(std::span<const uint8_t> result); // too long ones are dropped

// Which blob the next reader of the blobs wants. Whoever makes them on request looks here.
class C_WantedBlob
{
public:
    explicit C_WantedBlob(int32_t index);
    ~C_WantedBlob();
    C_WantedBlob(const C_WantedBlob&) = delete;
    C_WantedBlob& operator=(const C_WantedBlob&) = delete;

    static int32_t Get(); // 0: nobody said

private:
    HANDLE mMapping;
};

// The name of the graphic that is shown beside the mouse during a drag; empty for none.
C_StringA GetDragFeedbackImageName();
void SetDragFeedbackImage(const C_StringA& name);

} // namespace client
