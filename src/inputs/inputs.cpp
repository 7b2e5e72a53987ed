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

namespace client {

void RegisterInputs()
{
    constexpr auto kLeaf = ContainerKind::None;
    static constexpr S_ElementType kTypes[] = {
        {COM_CreateMaskEdit, CreateElement<C_Feme_MaskEdit>, kLeaf, kEditsLine | kTakesText},
        {COM_CreateNumFormatEdit, CreateElement<C_Feme_NumFormatEdit>, kLeaf, kEditsLine | kTakesText},
        {COM_CreateCurrencyEdit, CreateElement<C_Feme_CurrencyEdit>, kLeaf, kEditsLine | kTakesText},
        {COM_CreateDatum, CreateElement<C_Feme_Datum>, kLeaf, kEditsLine | kTakesText},
        {COM_CreateSpinControl, CreateElement<C_Feme_Spincontrol>},
        {COM_CreateNumEditComboBox, CreateElement<C_Feme_NumEditCombobox>, kLeaf, kTakesText},
        {COM_CreateCurrencyComboBox, CreateElement<C_Feme_CurrencyCombobox>, kLeaf, kTakesText},
        {COM_CreateMaskEditComboBox, CreateElement<C_Feme_MaskEditCombobox>, kLeaf, kTakesText},
        {COM_CreateDateComboBox, CreateElement<C_Feme_DateCombobox>, kLeaf, kTakesText},
        {COM_CreateSubmaskeCombobox, CreateElement<C_Feme_SubmaskeCombobox>, ContainerKind::SubFormCombo, kOneTabStop},
    };
    RegisterElementTypes(kTypes);
}

} // namespace client
