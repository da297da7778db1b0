#include "gui/editors/colors/RColorDialog.h"

#include "foundation/texts/RTranslate.h"
#include "gui/forms/RAnswers.h"
#include "gui/forms/RRows.h"
#include "gui/presets/RColorPresetPictures.h"
#include "gui/presets/RPresetBar.h"
#include "streams/RClipboard.h"
#include "streams/xml/RXMLItem.h"

namespace {

constexpr char clipboardFormat[] = "TalvoreColor";

}  // namespace

RColorDialog::RColorDialog(RControl& newOwner, RColor present)
    : RWindow(&newOwner, newOwner.GetName() + "Editor", RTranslate("Select a color")),
      editor(Add<RColorEditor>("editor", present)),
      presets("rcolor", {.load =
                             [this](RXMLItem& settings) {
                                 editor.ChangeColor(RColor::FromHexText(settings.GetAttribute("value")));
                             },
                         .save =
                             [this](RXMLItem& settings) {
                                 settings.SetAttribute("value", editor.GetColor().ToHexText());
                             }}) {
    RRemember(*this);
    editor.savesState = false;  // it begins with what is there
    SetClientControl(&editor);
    RAddCaptionButton(*this, "copy", {}, RStdIcon::ClipboardCopy, [this] { Copy(); });
    RAddCaptionButton(*this, "paste", {}, RStdIcon::ClipboardPaste, [this] { Paste(); }).endsGroup = true;
    RAddPresetButtons(*this, presets, {.picture = &RMakeColorPresetPicture, .hasRandom = true});
    RAddOkAndCancel(*this);
}

void RColorDialog::Copy() const {
    RXMLItem item("RColor");
    item.SetText(editor.GetColor().ToHexText());
    item.SaveToClipboard(RRegisterClipboardFormat(clipboardFormat));
}

void RColorDialog::Paste() {
    RXMLItem item;
    if (item.LoadFromClipboard(RRegisterClipboardFormat(clipboardFormat))) editor.EnterText(item.GetText());
}

std::optional<RColor> RAskColor(RControl& owner, RColor present, const std::function<void(RColor)>& show) {
    const RControlPointer living(&owner);
    RColorDialog dialog(owner, present);
    const auto showHere = [&](RColor tried) {
        if (living && show) show(tried);
    };
    dialog.editor.onChange.Connect(&dialog,
                                   [&](RColorDialog& asking) { showHere(asking.editor.GetColor()); });
    const bool isChosen = dialog.ShowModal() == RModalValue::Ok;
    if (isChosen && living) return dialog.editor.GetColor();
    showHere(present);
    return {};
}
