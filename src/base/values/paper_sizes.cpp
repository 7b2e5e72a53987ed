/*
 * Defines the one list that all users of the header share.
 */
#include "base/values/paper_sizes.h"

namespace client {

T_D_PtrArray<S_PaperSize> g_PaperSizes;

} // namespace client
