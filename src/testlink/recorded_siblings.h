// Which child of a container is which of those that a recording knows. A new release of the server may add, move,
// rename and number anew; so it is seen from all together: the tag and the kind, what stands on an element, the
// server's number, and what stands before and behind it.
#pragma once

#include "testlink/step_package.h"

#include <span>

namespace client {

class C_Client__Element;
class C_Client__PanelBase;

// As the description of a step's forms has it.
struct S_RecordedElement
{
    int32_t id = -1;
    std::vector<C_Client__qTDGUID> path; // itself first
    int32_t typeCode = 0;                // 0: not told
    C_StringU caption;                   // of buttons and frames; others have theirs in the path
    C_StringU scrolled;
    bool isColumn = false;
};

struct S_SiblingPair
{
    const S_RecordedElement* recorded;
    C_Client__Element* element;
    bool isRenamed; // the name in its path was another one
};

// Whoever is new, missing, or could be one as well as another is in no pair.
std::vector<S_SiblingPair> MatchSiblings(std::span<const S_RecordedElement* const> recorded,
                                         const C_Client__PanelBase& container, bool isNumberedAnew);

// By which paths name an element without a tag.
C_StringA GetNameInPathOf(const C_Client__Element& element);

} // namespace client
