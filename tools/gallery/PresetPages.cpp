#include "Pages.h"

#include <random>

#include "dsp/envelopes/REnvelope.h"
#include "foundation/RException.h"
#include "gui/editors/envelopes/REnvelopePresetPicture.h"
#include "gui/forms/RRows.h"
#include "gui/presets/RColorPresetPictures.h"
#include "gui/presets/RFeedbackForms.h"
#include "gui/presets/RPresetButtons.h"
#include "gui/presets/RPresetWindow.h"
#include "presets/RPresetManager.h"
#include "streams/RFile.h"

namespace {

// Gives a page presets in a file of its own, so that a test may delete all presets that the page shows.
class ExamplePresets {
public:
    explicit ExamplePresets(const std::function<void(RXMLItem& presets)>& fill)
        : manager("Gallery" + RString::FromUnsigned(std::random_device()()),
                  {.load = [](RXMLItem&) {}, .save = [](RXMLItem&) {}}) {
        manager.GetStore().Change(fill);
    }
    ~ExamplePresets() {
        RGuard("ExamplePresets", [&] {
            const RString path = manager.GetStore().GetPresetFilePath();
            for (const RString& file : {path, RFile::ChangeExtension(path, "lock")})
                if (RFile::Exists(file)) RFile::DeleteFile(file);
        });
    }

    RPresetManager manager;
};

void AddPresets(RXMLItem& folder, const RStringList& names) {
    for (const RString& name : names)
        folder.AppendSubItem("preset")->SetAttribute("name", name);
}

void FillNames(RXMLItem& presets) {
    const auto addFolder = [](RXMLItem& parent, const RString& name) -> RXMLItem& {
        RXMLItem& folder = *parent.AppendSubItem("Directory");
        folder.SetAttribute("Name", name);
        return folder;
    };
    RXMLItem& echoes = addFolder(presets, "Echoes");
    AddPresets(echoes,
               {"Ping-pong 1/8", "Ping-pong dotted", "Tape, worn", "Tape, new", "Slow bloom", "Short room",
                "Bucket brigade", "Broken telephone", "Low end stays dry", "Wide quarter", "Runaway",
                "Triplet rain", "Reverse swell", "Freeze on top", "Thin air", "Two rooms", "Footsteps"});
    AddPresets(addFolder(echoes, "Dub"), {"Siren"});
    addFolder(echoes, "Slap");
    addFolder(presets, "Guitar");
    addFolder(presets, "Voice");
}

void FillStyles(RXMLItem& presets) {
    for (const RStringList& colors : {RStringList{"878750", "F9A002", "E7DE81", "2CE312"},
                                      RStringList{"5A6E87", "4C9CFF", "C8D8E8", "F0C030"},
                                      RStringList{"7A5A50", "D94F30", "E8D0C0", "40C8B0"}}) {
        RXMLItem& preset = *presets.AppendSubItem("preset");
        for (size_t index = 0; index < colors.size(); ++index)
            preset.SetAttribute("value" + RString::FromUnsigned(index), colors[index]);
    }
}

void FillCurves(RXMLItem& presets) {
    for (const double curvature : {-0.8, 0.0, 0.8})
        for (const double start : {0.0, 1.0}) {
            REnvelope envelope;
            envelope.AppendEndPoints(start, 1 - start);
            envelope.points[0].c = curvature;
            envelope.Store(RStoreContext::Save(*presets.AppendSubItem("preset")));
        }
}

std::unique_ptr<RWindow> MakeNames(RWindow& owner) {
    return std::make_unique<RPresetWindow>(&owner, Keep<ExamplePresets>(owner, &FillNames).manager, nullptr);
}

std::unique_ptr<RWindow> MakeStyles(RWindow& owner) {
    return std::make_unique<RPresetWindow>(&owner, Keep<ExamplePresets>(owner, &FillStyles).manager,
                                           &RMakeStylePresetPicture);
}

std::unique_ptr<RWindow> MakeCurves(RWindow& owner) {
    return std::make_unique<RPresetWindow>(&owner, Keep<ExamplePresets>(owner, &FillCurves).manager,
                                           [](const RXMLItem& settings, const RControl& list) {
                                               return RMakeEnvelopePresetPicture(settings, REnvelope(), list);
                                           });
}

void FillBars(RControl& page) {
    RPresetManager& presets = Keep<ExamplePresets>(page, &FillNames).manager;
    RAddPresetButtons(RAddPanel(page, "band", "Band 3", "Help", RCaptionType::Normal), presets,
                      {.hasRandom = true});
    RAddPresetButtons(RAddPanel(page, "color", "Color settings", "Help"), presets, {.opensMenu = true});
    RAddPresetButtons(RAddPanel(page, "tap", "Tap 1", "Help"), presets,
                      {.hasRandom = true, .isCompact = true});
}

// Buttons that open the forms for a message and for a preset.
void FillNote(RControl& page) {
    RAddButton(page, "note", "Contact support", {}, [&page] { RShowFeedbackForm(page, "Varnelle"); });
}
void FillOffer(RControl& page) {
    RAddButton(page, "offer", "Submit preset", {},
               [&page] { RShowPresetSubmissionForm(page, "Varnelle", RXMLItem()); });
}

constexpr Page pages[] = {{"note", FillNote},
                          {"offer", FillOffer},
                          {"presetbar", FillBars},
                          {"presets", nullptr, MakeNames},
                          {"stylepresets", nullptr, MakeStyles},
                          {"curvepresets", nullptr, MakeCurves}};

}  // namespace

std::span<const Page> GetPresetPages() {
    return pages;
}
