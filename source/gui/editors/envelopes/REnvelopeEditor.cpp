#include "gui/editors/envelopes/REnvelopeEditor.h"

#include <utility>

#include "gui/editors/envelopes/REnvelopePresetPicture.h"
#include "gui/forms/ROkCancelButtons.h"
#include "gui/forms/RRows.h"
#include "gui/graphs/RGraphEditor.h"
#include "gui/presets/RPresetButtons.h"

REnvelopeEditorControl::REnvelopeEditorControl(RControl& newParent, const RString& newName,
                                               REnvelope* editedEnvelope, RSynchronizer* lock,
                                               RControl* captionedControl)
    : RPanel(newParent, newName), editor(Add<RGraphEditor>("Graph")) {
    editor.SetControlType(RControlType::NoBackground);
    editor.minimalClientSize = {300, 190};
    editor.savesState = false;  // the zoom isn't kept, so that the next curve is fully visible
    SetClientControl(&editor);
    SetEnvelope(editedEnvelope, lock);
    RAddPresetButtons(captionedControl ? *captionedControl : *this, presets,
                      {.picture = [this](const RXMLItem& settings, const RControl& list) {
                          return graph
                                     ? RMakeEnvelopePresetPicture(settings, graph->model.GetEnvelope(), list)
                                     : RContentImage();
                      }});
}

void REnvelopeEditorControl::SetEnvelope(REnvelope* editedEnvelope, RSynchronizer* lock) {
    delete graph.Get();
    SetEnabled(editedEnvelope);
    if (!editedEnvelope) return editor.Invalidate();
    auto& newGraph = editor.Add<REnvelopeGraph>("envelope", *editedEnvelope, lock);
    graph = RControlPointer(&newGraph);
    newGraph.onChange.Forward(onChange);
    editor.Update();
}

// Loading a preset counts as an edit by the user.
void REnvelopeEditorControl::LoadPreset(RXMLItem& settings) {
    if (!graph) return;
    graph->model.ChangeSettings([&](REnvelope& envelope) { envelope.Store(RStoreContext::Load(settings)); });
    graph->Actualise();
}

void REnvelopeEditorControl::SavePreset(RXMLItem& settings) const {
    if (!graph) return;
    REnvelope envelope = graph->model.GetEnvelope();
    envelope.Store(RStoreContext::Save(settings));
    // RMakeEnvelopePresetPicture needs these to find presets that fit the edited envelope.
    settings.SetAttributeDouble("minx", envelope.minX);
    settings.SetAttributeDouble("maxx", envelope.maxX);
    settings.SetAttributeDouble("miny", envelope.minY);
    settings.SetAttributeDouble("maxy", envelope.maxY);
}

// --- The window ------------------------------------------------------------------------------------------

REnvelopeEditor::REnvelopeEditor(RControl* newOwner, const RString& newName, const RString& newCaption,
                                 REnvelope& editedEnvelope, RSynchronizer* lock)
    : RWindow(newOwner, newName, newCaption),
      envelope(editedEnvelope),
      envelopeLock(lock),
      answerGuard(*this) {
    RRemember(*this);
    RAddOkAndCancel(*this, {.cancel = [this] { UndoChanges(); }});
    control = &Add<REnvelopeEditorControl>("graph", &envelope, envelopeLock, this);
    control->SetControlType(RControlType::Control);
    control->onChange.Forward(onChange);
    SetClientControl(control);
    backup = control->GetGraph()->model.GetEnvelope();
}

void REnvelopeEditor::UndoChanges() {
    {
        const RSynchronizerLock guard(envelopeLock);  // a host may be loading another song
        if (!answerGuard.IsValid() || envelope == backup) return;
        std::swap(envelope, backup);
    }
    SendChangeEvent();  // sent at once, because the window may be deleted before it handles posted events
}
