#include "inputs/inputs.h"

#include "forms/element_kinds.h"
#include "inputs/currency_edit.h"
#include "inputs/date_combo.h"
#include "inputs/date_field.h"
#include "inputs/masked_combo.h"
#include "inputs/masked_edit.h"
#include "inputs/number_combo.h"
#include "inputs/number_edit.h"
#include "inputs/spin_control.h"
#include "inputs/sub_form_combo.h"

#include "comm/commands.h"

namespace client {

void RegisterInputs()
{
    constexpr auto kLeaf = ContainerKind::None;
    constexpr auto kEdge = WindowFrame::ClientEdge;
    constexpr uint32_t kLine = kEditsLine | kTakesText | kComesAlone;
    static constexpr S_ElementType kTypes[] = {
        Kind<C_Feme_MaskEdit>(COM_CreateMaskEdit, kLeaf, kLine, kEdge),
        Kind<C_Feme_NumFormatEdit>(COM_CreateNumFormatEdit, kLeaf, kLine, kEdge),
        Kind<C_Feme_CurrencyEdit>(COM_CreateCurrencyEdit, kLeaf, kLine, kEdge),
        Kind<C_Feme_Datum>(COM_CreateDatum, kLeaf, kLine, kEdge),
        Kind<C_Feme_Spincontrol>(COM_CreateSpinControl, kLeaf, kComesAlone), // the number has the frame
        Kind<C_Feme_NumEditCombobox>(COM_CreateNumEditComboBox, kLeaf, kTakesText | kComesAlone, kEdge),
        Kind<C_Feme_CurrencyCombobox>(COM_CreateCurrencyComboBox, kLeaf, kTakesText | kComesAlone, kEdge),
        Kind<C_Feme_MaskEditCombobox>(COM_CreateMaskEditComboBox, kLeaf, kTakesText | kComesAlone, kEdge),
        Kind<C_Feme_DateCombobox>(COM_CreateDateComboBox, kLeaf, kTakesText, kEdge),
        Kind<C_Feme_SubmaskeCombobox>(COM_CreateSubmaskeCombobox, ContainerKind::SubFormCombo, kOneTabStop, kEdge),
    };
    RegisterElementTypes(kTypes);
}

} // namespace client
