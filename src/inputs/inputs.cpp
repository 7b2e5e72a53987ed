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
        Kind<C_Feme_MaskEdit>(COM_CreateMaskEdit, "Editline.String", kLeaf, kLine, kEdge),
        Kind<C_Feme_NumFormatEdit>(COM_CreateNumFormatEdit, "Editline.Num", kLeaf, kLine, kEdge),
        Kind<C_Feme_CurrencyEdit>(COM_CreateCurrencyEdit, "Editline.Currency", kLeaf, kLine, kEdge),
        Kind<C_Feme_Datum>(COM_CreateDatum, "Editline.Date", kLeaf, kLine, kEdge),
        // The edit line in it has the frame.
        Kind<C_Feme_Spincontrol>(COM_CreateSpinControl, "SpinControl", kLeaf, kEditsLine | kComesAlone),
        Kind<C_Feme_NumEditCombobox>(COM_CreateNumEditComboBox, "ComboBox.Num", kLeaf, kLine, kEdge),
        Kind<C_Feme_CurrencyCombobox>(COM_CreateCurrencyComboBox, "ComboBox.Currency", kLeaf, kLine, kEdge),
        Kind<C_Feme_MaskEditCombobox>(COM_CreateMaskEditComboBox, "ComboBox.String", kLeaf, kLine, kEdge),
        Kind<C_Feme_DateCombobox>(COM_CreateDateComboBox, "ComboBox.Date", kLeaf, kEditsLine | kTakesText, kEdge),
        Kind<C_Feme_SubmaskeCombobox>(COM_CreateSubmaskeCombobox, "Combobox.Subform", ContainerKind::SubFormCombo,
                                      kOneTabStop, kEdge),
    };
    RegisterElementTypes(kTypes);
}

} // namespace client
