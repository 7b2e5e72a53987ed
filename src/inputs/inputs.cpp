#include "inputs/inputs.h"

#include "forms/element_types.h"
#include "inputs/masked_edit.h"
#include "inputs/number_edit.h"

namespace client {

void RegisterInputs()
{
    static constexpr S_ElementType kTypes[] = {
        {COM_CreateMaskEdit, CreateElement<C_Feme_MaskEdit>, ContainerKind::None, kEditsLine | kTakesText},
        {COM_CreateNumFormatEdit, CreateElement<C_Feme_NumFormatEdit>, ContainerKind::None, kEditsLine | kTakesText},
    };
    RegisterElementTypes(kTypes);
}

} // namespace client
