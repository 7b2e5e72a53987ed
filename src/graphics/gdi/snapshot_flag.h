// Whether this thread is drawing windows into a snapshot: then they show no hover, no pressed parts, and animations
// stand.
#pragma once

namespace client {

inline thread_local bool t_SnapshotRendering = false;

} // namespace client
