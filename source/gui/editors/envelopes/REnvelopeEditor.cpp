#include "gui/editors/envelopes/REnvelopeEditor.h"

#include <utility>

#include "gui/controls/RStyle.h"
#include "gui/editors/envelopes/REnvelopePresetPicture.h"
#include "gui/forms/ROkCancelButtons.h"
#include "gui/forms/RRows.h"
#include "gui/graphs/RGraphEditor.h"
#include "gui/presets/RPresetButtons.h"

REnvelopeEditorControl::REnvelopeEditorControl(RControl& newParent, const RString& newName, REnvelope* edited,
                                               RSynchronizer* lock, RControl* captioned)
    : RPanel(newParent, newName), editor(Add<RGraphEditor>("Graph")) {
    editor.SetControlType(RControlType::NoBackground);
    editor.minimalClientSize = {300, 190};
    editor.savesState = false;  // the zoom isn't kept, so that the next curve is fully visible
    SetClientControl(&editor);
    SetEnvelope(edited, lock);
    RAddPresetButtons(captioned ? *captioned : *this, presets,
                      {.picture = [this](const RXMLItem& settings, const RControl& list) {
                          return graph
                                     ? RMakeEnvelopePresetPicture(settings, graph->model.GetEnvelope(), list)
                                     : RContentImage();
                      }});
}

void REnvelopeEditorControl::SetEnvelope(REnvelope* edited, RSynchronizer* lock) {
    delete graph.Get();
    SetEnabled(edited);
    if (!edited) return editor.Invalidate();
    auto& shown = editor.Add<REnvelopeGraph>("envelope", *edited, lock);
    graph = RControlPointer(&shown);
    shown.onChange.Forward(onChange);
    editor.Update();
}

// Loading a preset counts as an edit by the user.
void REnvelopeEditorControl::LoadPreset(RXMLItem& settings) {
    if (!graph) return;
    graph->model.ChangeSettings([&](REnvelope& shown) { shown.Store(RStoreContext::Load(settings)); });
    graph->Actualise();
}

void REnvelopeEditorControl::SavePreset(RXMLItem& settings) const {
    if (!graph) return;
    REnvelope shown = graph->model.GetEnvelope();
    shown.Store(RStoreContext::Save(settings));
    // RHasRangesOf needs these to find presets that fit the edited envelope.
    settings.SetAttributeDouble("minx", shown.minX);
    settings.SetAttributeDouble("maxx", shown.maxX);
    settings.SetAttributeDouble("miny", shown.minY);
    settings.SetAttributeDouble("maxy", shown.maxY);
}

bool REnvelopeEditorControl::Fits(const RXMLItem& settings) const {
    return graph && RHasRangesOf(settings, graph->model.GetEnvelope());
}

// --- The window ------------------------------------------------------------------------------------------

REnvelopeEditor::REnvelopeEditor(RControl* newOwner, const RString& newName, const RString& newCaption,
                                 REnvelope& edited, RSynchronizer* lock)
    : RWindow(newOwner, newName, newCaption), envelope(edited), itsLock(lock) {
    RRemember(*this);
    RAddOkAndCancel(*this, {.cancel = [this] { UndoChanges(); }});
    control = &Add<REnvelopeEditorControl>("graph", &envelope, itsLock, this);
    control->SetControlType(RControlType::Control);
    control->onChange.Forward(onChange);
    SetClientControl(control);
    RUpdateOnRefresh(*this, [this] { AdoptForeignChanges(); });
}

// Leaves room for drawing, like the step sequencer.
RSize REnvelopeEditor::GetPreferredContentSize() {
    return {GetStyle().ScaleX(602), GetStyle().ScaleY(441)};
}

void REnvelopeEditor::AdoptForeignChanges() {
    const int32_t changes = control->GetGraph()->model.GetForeignChangeCount();
    if (std::exchange(foreignChangeCount, changes) == changes) return;
    const RSynchronizerLock guard(itsLock);
    backup = envelope;
}

void REnvelopeEditor::UndoChanges() {
    control->GetGraph()->Actualise();
    AdoptForeignChanges();
    {
        const RSynchronizerLock guard(itsLock);
        std::swap(envelope, backup);
    }
    SendChangeEvent();  // sent at once, because the window may be deleted before it handles posted events
}
