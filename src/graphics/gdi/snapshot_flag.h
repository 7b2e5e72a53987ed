// True while this thread draws windows into a snapshot. They then show no hover effects or pressed parts, and
// animations show their first frame.
#pragma once

namespace client {

inline thread_local bool t_SnapshotRendering = false;

} // namespace client
