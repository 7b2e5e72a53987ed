// Shared memory by which the clients on one desktop tell each other about a drag: its source and target process, its
// result, and the picture beside the mouse.
#pragma once

#include "base/records/buffer.h"

#include <optional>

namespace client {

// Exists for the time of a drag, in the client where the drag began.
class C_CutDrag
{
public:
    C_CutDrag();
    ~C_CutDrag();
    C_CutDrag(const C_CutDrag&) = delete;
    C_CutDrag& operator=(const C_CutDrag&) = delete;

    // The result that the client with the drop target got from its server.
    std::optional<C_Buffer> GetResult() const;

private:
    HANDLE mMapping;
};

int32_t GetDragSourceProcess();                         // 0 when another program is the source
int32_t GetDropTargetProcess();                         // -1 without a drag
void AnnounceDropTarget();                              // names this process as the target
void SetCutDragResult(std::span<const uint8_t> result); // a result that is too long is dropped

// Tells which blob the next reader wants. A source that makes blobs on request looks it up here.
class C_WantedBlob
{
public:
    explicit C_WantedBlob(int32_t index);
    ~C_WantedBlob();
    C_WantedBlob(const C_WantedBlob&) = delete;
    C_WantedBlob& operator=(const C_WantedBlob&) = delete;

    static int32_t Get(); // 0: no blob was named

private:
    HANDLE mMapping;
};

// The name of the graphic that is shown beside the mouse during a drag; empty for none.
C_StringA GetDragFeedbackImageName();
void SetDragFeedbackImage(const C_StringA& name);

} // namespace client
