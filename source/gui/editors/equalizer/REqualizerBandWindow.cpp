#include "gui/editors/equalizer/REqualizerBandWindow.h"

#include "dsp/filters/RValueQ.h"
#include "foundation/RThrow.h"
#include "foundation/texts/RTranslate.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "gui/controls/RStyle.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/layouts/RLayoutOccupyBorder.h"
#include "gui/controls/stml/RSTML.h"
#include "gui/controls/values/RCreateValueControl.h"
#include "gui/controls/values/RSwitcher.h"
#include "gui/dialogs/RFileDialog.h"
#include "gui/forms/ROkCancelButtons.h"
#include "gui/forms/RRows.h"
#include "module/RConfiguration.h"
#include "streams/RClipboard.h"
#include "values/RUnitValues.h"
#include "values/RValueChoice.h"

namespace {

constexpr char formatName[] = "EqBand";

RFileQuestion MakeFileQuestion(bool isSaved) {
    return {.name = "EqBandio",
            .title = isSaved ? RString("Save") : RString("Load"),
            .filters = {{"Equalizer band", "reqb"}},
            .isSaved = isSaved};
}

}  // namespace

REqualizerBandWindow::REqualizerBandWindow(RControl* newOwner, REqualizerBase& newEqualizer, int32_t newBand,
                                           REqualizerBandButtons buttons)
    : RWindow(newOwner, "EqBandSettings", RFormat(RTranslate("Band {0} settings"), newBand + 1)),
      equalizer(newEqualizer),
      band(newBand),
      mode(RConfiguration::GetEditorMode()) {
    RRemember(*this);
    SetHelp(
        RTranslate("<name>Band settings</name> window contains settings for the particular band and can be "
                   "displayed by right-clicking on a band or from a band list (if provided)."));
    if (buttons.copyAndPaste) {
        RAddCaptionButton(*this, "copy", {}, RStdIcon::ClipboardCopy, [this] { Copy(); });
        RAddCaptionButton(*this, "paste", {}, RStdIcon::ClipboardPaste, [this] { Paste(); });
    }
    if (buttons.loadAndSave) {
        RAddCaptionButton(*this, "load", {}, RStdIcon::Load, [this] { LoadFile(); });
        RAddCaptionButton(*this, "save", {}, RStdIcon::Save, [this] { SaveFile(); });
    }
    if (const auto added = GetCaptionButtons(); !added.empty()) RRow{*added.back()}.EndGroup();
    AddTypes();
    AddLayout<RLayoutOccupyBorder>(0, 4, 0, 0);
    AddLayout<RLayoutTop>();
    AddGeneralRows();
    AddLayout<RLayoutOccupyBorder>(0, 4, 0, 0);
    AddLayout<RLayoutTop>();
    AddHarmonicsRows();
    AddLayout<RLayoutOccupyBorder>(0, 4, 0, 0);
    RAddOk(*this);
}

// --- The band --------------------------------------------------------------------------------------------

REqualizerBandWindow::BandPoint REqualizerBandWindow::GetBand() const {
    const RSynchronizerLock guard(equalizer.lock);
    return equalizer.bands[static_cast<size_t>(band)];
}

void REqualizerBandWindow::Change(const std::function<void(BandPoint&)>& change) {
    {
        const RSynchronizerLock guard(equalizer.lock);
        change(equalizer.bands[static_cast<size_t>(band)]);
    }
    equalizer.OnBandChanged(band);
    PostChangeEvent();
}

template <class Part, class T>
RSetting REqualizerBandWindow::Link(T Part::*field) {
    return {[this, field] { return static_cast<double>(GetBand().*field); },
            [this, field](double number) {
                Change([&](BandPoint& changed) { changed.*field = static_cast<T>(number); });
            }};
}

RXMLItem REqualizerBandWindow::Store() const {
    RXMLItem item(formatName);
    GetBand().Store(RStoreContext::Save(item));
    return item;
}

// Applies settings from a file or the clipboard. BandPoint::Store limits their values.
void REqualizerBandWindow::Apply(RXMLItem& item) {
    BandPoint stored;
    stored.Store(RStoreContext::Load(item));
    stored.harmonicsMaxCount = std::max(stored.harmonicsMaxCount, 1);
    Change([&](BandPoint& changed) {
        stored.dynamicGain = changed.dynamicGain;  // not part of stored settings
        changed = stored;
    });
}

void REqualizerBandWindow::Copy() const {
    Store().SaveToClipboard(RRegisterClipboardFormat(formatName));
}

void REqualizerBandWindow::Paste() {
    RXMLItem item;
    if (item.LoadFromClipboard(RRegisterClipboardFormat(formatName))) Apply(item);
}

void REqualizerBandWindow::LoadFile() {
    const std::optional<RString> path = RAskFile(*this, MakeFileQuestion(false));
    if (!path) return;
    RXMLItem item;
    try {
        if (!item.LoadFromFile(*path)) throw RException("The XML does not contain any elements.");
    } catch (const RException&) {
        RThrow("Error loading file \"{0}\".", *path);
    }
    Apply(item);
}

void REqualizerBandWindow::SaveFile() {
    const std::optional<RString> path = RAskFile(*this, MakeFileQuestion(true));
    try {
        if (path) Store().SaveToFile(*path);
    } catch (const RException&) {
        RThrow("Error saving file \"{0}\".", *path);
    }
}

// --- Its type --------------------------------------------------------------------------------------------

void REqualizerBandWindow::AddTypes() {
    auto& types = Add<RPanel>("bandtype", false);
    AddLayout<RLayoutTop>().AddControl(types);
    types.AddLayout<RLayoutVertical>();
    RPanel* row = nullptr;
    for (int32_t type = 0; type <= static_cast<int32_t>(RFilterType::Notch); ++type) {
        if (type == 0 || type % 2 == 1) {
            row = &types.Add<RPanel>("types" + RString::FromInteger(type), false);
            row->AddLayout<RLayoutHorizontal>();
            types.GetLayouts().back()->AddControl(*row);
        }
        AddType(*row, static_cast<RFilterType>(type));
    }
}

// A double click chooses the type and closes the window.
void REqualizerBandWindow::AddType(RControl& row, RFilterType type) {
    auto& button = row.Add<RButton>();
    button.minimalClientSize.height = 35;
    row.GetLayouts().back()->AddControl(button);
    RBindChoice(button, Link(&BandPoint::type), static_cast<double>(type));
    button.onDoubleClick.Connect(this, [](REqualizerBandWindow& self) { self.CloseWithOk(); });
    RUpdateOnRefresh(button, [this, &button, type, shownOrder = -1]() mutable {
        const int32_t order = GetBand().order;
        if (std::exchange(shownOrder, order) == order) return;
        auto text = std::make_shared<RSTML>("<tr><td autosize=1><img number=0><td><b>" +
                                            RFilterTypeDescription(type, order + 1, "<p><i>"));
        text->AddImage(0, GetStyle().GetPicture(RGetTypePicture(type)));
        button.SetContent(RContentDataRef({.object = text}));
    });
}

// --- Its numbers -----------------------------------------------------------------------------------------

void REqualizerBandWindow::BeginGrid(RPanel& panel) const {
    panel.AddLayout<RLayoutGrid>(mode == REditorMode::Sliders ? 2 : 6);
}

RRow REqualizerBandWindow::AddNumber(RPanel& panel, const RString& rowName, const RString& label,
                                     const std::shared_ptr<RValue>& value, const RSetting& setting) const {
    RControl& control =
        RCreateValueControl(panel, mode, RContentDataRef::FromText(RTranslate(label)), rowName, value);
    return RBind(control, *value, setting);
}

void REqualizerBandWindow::AddGeneralRows() {
    RPanel& panel =
        RAddPanel(*this, "settings", "General",
                  "<name>General panel</name> contains standard filter settings such as frequency or Q.");
    RAddCaptionButton(
        panel, "InvertGain", "Invert gain", {},
        [this] { Change([](BandPoint& changed) { changed.y = changed.y == 0 ? 0 : -changed.y; }); })
        .Help("<name>Invert gain</name> inverts the gain of the band, e.g. makes -6dB from +6dB.")
        .EndGroup();
    BeginGrid(panel);

    constexpr double lowest = REqualizerBase::lowestLogFrequency,
                     highest = REqualizerBase::highestLogFrequency;
    const auto frequency = std::make_shared<RValueFrequencyLog>();
    frequency->defaultNumber = lowest + (highest - lowest) * (band + 1) / (REqualizerBase::bandCount + 1);
    AddNumber(panel, "freq", "Frequency", frequency, Link(&BandPoint::x))
        .Help(
            "<name>Frequency</name> defines band central frequency, which has different meaning depending of "
            "filter type.");
    AddNumber(panel, "Q", "Q", std::make_shared<RValueQ>(), Link(&BandPoint::qPosition))
        .EnableWhile([this] { return RHasWidth(GetBand().type); })
        .Help(
            "<name>Q</name> defines bandwidth. Note that Q is an engineering term and the higher it is, the "
            "lower the bandwidth. Therefore our implementation is trying to be more user-friendly, and by "
            "increasing the value (thus to the right), the bandwidth is increased as well. The editor still "
            "displays the Q value correctly.");
    AddNumber(panel, "Gain", "Gain", RMakeBandGain(), Link(&BandPoint::y))
        .EnableWhile([this] { return RHasGain(GetBand().type); })
        .Help(
            "<name>Gain</name> defines how the particular frequencies are amplified or attenuated. This "
            "parameter is used only by peak and shelf filters.");

    RStringList slopes;
    for (int32_t order = 1; order <= 10; ++order)
        slopes.Append(RFormat("{0} dB/oct", 12 * order));
    if (mode != REditorMode::Sliders) panel.AddLayout<RLayoutGrid>(2);
    RAddValue<RSwitcher>(panel, "Order", "Order", std::make_shared<RValueList>(0, slopes),
                         Link(&BandPoint::order))
        .EnableWhile([this] { return RHasOrder(GetBand().type); })
        .Help(
            "<name>Order</name> can potentially duplicate some of the filters creating steeper ones. By "
            "default, the order is 12 dB/oct using 2-pole filters. By specifying 24 dB/oct the plugin uses "
            "4-pole filters instead etc.");
}

// --- Its harmonics ---------------------------------------------------------------------------------------

void REqualizerBandWindow::AddHarmonicsRows() {
    RPanel& panel = RAddPanel(*this, "Harmonics", "Harmonics",
                              "<name>Harmonics panel</name> contains parameters of harmonics - cloned bands "
                              "created at defined higher frequencies. This is often useful to remove natural "
                              "noises, which usually bring some harmonics with them etc.");
    panel.minimalClientSize.width = 450;
    RAddCaptionSwitch(panel, "Linear", "Linear", {}, Link(&BandPoint::harmonicsLinear))
        .Help(
            "<name>Linear button</name> enables the linear harmonics spacing. When the band frequency is say "
            "100Hz, then in the default logarithmic mode the harmonics are 200Hz, 400Hz, 800Hz etc. This is "
            "suitable, because the filters themselves are logarithmic, however harmonics generated by "
            "physical instruments are not spaced this way, but rather 200Hz, 300Hz, 400Hz, 500Hz etc. In "
            "linear mode the harmonics work this way, but note that then there is only a limited set of "
            "harmonics and Q is modified to approximate a reasonable behaviour, which is not always "
            "possible.")
        .EndGroup();
    BeginGrid(panel);
    AddNumber(panel, "Depth", "Depth", std::make_shared<RValuePercents>(0.0, -1.0, 1.0),
              Link(&BandPoint::harmonicsDepth))
        .Help(
            "<name>Depth</name> defines gain of the created harmonics. With maximum depth, all harmonics "
            "will have the same gain as the original band. Lower value makes higher harmonics have lower "
            "gain. Negative depth may even make one have positive and the other negative gain and is "
            "particularly useful for creative effects.");
    const auto semitones = std::make_shared<RValueNumber<double>>(12.0, 1.0, 48.0);
    semitones->format = "{0;.2}";
    AddNumber(panel, "Semitones", "Semitones", semitones, Link(&BandPoint::harmonicsSemitones))
        .Help(
            "<name>Semitones</name> defines frequency of the harmonics. For example if the band is at 100Hz "
            "and number of semitones is 12 (default), then the first harmonic will be at 200Hz (12 semitones "
            "higher), second at 400Hz etc., thus logarithmically spaced harmonics. When linearly spaced "
            "harmonics are enabled, this merely changes the ratio between them. In this mode, 100Hz is "
            "followed by 200Hz, 300Hz, 400Hz, 500Hz etc.");
    AddNumber(panel, "maxcount", "Maximal count", std::make_shared<RValueNumber<int32_t>>(16, 1, 16),
              Link(&BandPoint::harmonicsMaxCount))
        .Help("<name>Maximal count</name> defines maximum number of harmonics created.");
    if (mode != REditorMode::Sliders) panel.AddLayout<RLayoutGrid>(2);
    AddHarmonicSwitches(panel);
}

void REqualizerBandWindow::AddHarmonicSwitches(RPanel& panel) {
    auto& boxes = panel.Add<RPanel>("Harmonics", false);
    RPlaceInLayout(boxes, "Harmonics");
    auto& line = boxes.AddLayout<RLayoutTop>();
    for (size_t harmonic = 0; harmonic < REqualizerBase::maximalHarmonicCount; ++harmonic) {
        auto& box = boxes.Add<RCheckBox>(RString::FromUnsigned(harmonic));
        line.AddControl(box);
        RBind(box, {[this, harmonic] { return GetBand().harmonicSwitches[harmonic]; },
                    [this, harmonic](double isOn) {
                        Change([&](BandPoint& changed) { changed.harmonicSwitches[harmonic] = isOn != 0; });
                    }})
            .Help(
                "<name>Harmonics checkboxes</name> are useful to manually turn on/off particular harmonics.");
    }
}
