#include "gui/graphs/RPeakMeter.h"

#include <algorithm>
#include <cmath>

#include "foundation/texts/RFormatter.h"
#include "gui/controls/RHoldWindow.h"
#include "gui/controls/buttons/RButton.h"
#include "gui/controls/displays/RStatic.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/layouts/RLayoutOccupyBorder.h"
#include "gui/controls/menus/RMenu.h"
#include "gui/graphs/RStaticAxis.h"
#include "gui/raster/fonts/RTextLayout.h"
#include "values/RUnitText.h"

namespace {

constexpr double lowestReduction = -20;  // in decibels

RContentDataRef MakeCentered(const RString& text) {
    return RContentDataRef({.text = text,
                            .textFlags = RTextFlags::Center | RTextFlags::Middle | RTextFlags::SingleLine,
                            .border = RPoint{0, 2}});
}

// Meters and scales both have a name and a read-out, so that bars and scales line up vertically.
RStatic& AddName(RControl& column, const RString& text, int32_t minimalWidth) {
    auto& name = column.Add<RStatic>("name", MakeCentered(text), true);
    name.SetFont(RStdFont::Bold);
    name.minimalClientSize.width = minimalWidth;
    name.usesParentHelp = true;
    column.AddLayout<RLayoutTop>().AddControl(name);
    return name;
}
RButton& AddReadout(RControl& column) {
    auto& readout = column.Add<RButton>("Content", RContentDataRef::FromText(" "));
    readout.SetControlType(RControlType::NoBackground);
    readout.minimalClientSize = {32, 16};
    readout.layoutRatio.y = 0;
    readout.usesParentHelp = true;
    readout.isTabStop = false;
    column.AddLayout<RLayoutBottom>().AddControl(readout);
    return readout;
}

}  // namespace

// --- One meter -------------------------------------------------------------------------------------------

RPeakMeter::RPeakMeter(RControl& newParent, const RString& title, RPeakMeters& newRow,
                       std::span<RPeakLevel> shownLevels, Kind newKind)
    : RPanel(newParent, title, false), row(newRow), levels(shownLevels), kind(newKind) {
    layoutRatio.x = 0;
    sizing.isMinimal = usesParentHelp = true;
    name = &AddName(*this, title, row.hasReadouts ? 48 : 26);
    if (row.hasReadouts) {
        readout = &AddReadout(*this);
        readout->onClick.Connect(this, &RPeakMeter::OnReadout);
        readout->onRightClick.Connect(&row, &RPeakMeters::ShowMenu);
    }
    auto& line = AddLayout<RLayoutHorizontal>();
    line.additionalSpace = -3;
    for (int32_t index = 0; index < row.barCount; ++index) {
        auto& bar = Add<RBarMeter>(RFormat("Channel{0}", index));
        bar.sizing.isMinimal = bar.usesParentHelp = true;
        // One range for the level and one for the held peak.
        bar.ranges.assign(2, {.threshold = kind == Level ? 0.9 : HUGE_VAL});
        bar.onRightClick.Connect(&row, &RPeakMeters::ShowMenu);
        line.AddControl(bar);
        bars.push_back(&bar);
    }
}

void RPeakMeter::SetSelected(bool shouldBeSelected) {
    RContentDataRef content = name->GetContent();
    content.Change().textColor = shouldBeSelected ? RStdColor::Highlight : RStdColor::Text;
    name->SetContent(std::move(content));
}

void RPeakMeter::ShowChannels(int32_t count) {
    for (int32_t index = 0; index < std::ssize(bars); ++index)
        bars[static_cast<size_t>(index)]->SetVisible(index < count);
}

// Converts a level to a position on the bars, from 0 to 1.
double RPeakMeter::GetPosition(double level) const {
    if (kind == Level) return std::sqrt(level);
    const double gain = std::max(0.0, 1 - level);
    if (kind == Reduction) return std::sqrt(gain);
    return std::clamp(1 - 20 * std::log10(gain) / lowestReduction, 0.0, 1.0);
}

void RPeakMeter::Actualise() {
    for (size_t index = 0; index < bars.size() && bars[index]->IsVisible(); ++index) {
        const size_t channel = index + static_cast<size_t>(row.firstChannel);
        if (channel >= levels.size()) break;
        const double level = GetPosition(levels[channel].Get()),
                     held = GetPosition(levels[channel].GetHeld());
        RBarMeter::Range &bar = bars[index]->ranges[0], &mark = bars[index]->ranges[1];
        (kind == Level ? bar.to : bar.from) = level;
        if (kind != Level) bar.to = 1;
        mark.from = mark.to = held;
        bars[index]->Actualise();
    }
    if (!readout) return;
    double peak = 0;
    for (const RPeakLevel& level : levels)
        peak = std::max(peak, level.GetHighest());
    if (std::exchange(shownPeak, peak) != peak)
        readout->SetContent(
            MakeCentered(RVolumeToDecibelNumber(kind == Level ? peak : std::max(0.0, 1 - peak))));
}

void RPeakMeter::OnReadout() {
    const bool onlyThis = GetKeyState() & RSystemEvent::Control;
    for (RPeakMeter* const meter : row.meters)
        for (RPeakLevel& level : meter->levels)
            if (!onlyThis || meter == this) level.ResetHighest();
    row.Actualise();
}

// --- All meters ------------------------------------------------------------------------------------------

RPeakMeters::RPeakMeters(RControl& newParent, const RString& newName, int32_t maximalBarCount,
                         bool withReadouts)
    : RPanel(newParent, newName, false),
      barCount(maximalBarCount),
      hasReadouts(withReadouts),
      channelCount(maximalBarCount) {
    layoutRatio.x = 0;
    sizing.growsToPreferred = false;
    AddLayout<RLayoutOccupyBorder>(0, 0, 0, 4);
    AddLayout<RLayoutHorizontal>();
}

void RPeakMeters::UpdateGeometry() {
    constexpr int32_t periodMilliseconds = 50;
    RPanel::UpdateGeometry();
    if (IsShown()) StartTimer(periodMilliseconds);
}

bool RPeakMeters::OnEvent(const RSystemEvent& event) {
    if (event.type == RSystemEvent::WindowHidden) StopTimer();
    return RPanel::OnEvent(event);
}

RPeakMeter& RPeakMeters::AddMeter(const RString& title, std::span<RPeakLevel> levels, RPeakMeter::Kind kind) {
    auto& added = Add<RPeakMeter>(title, *this, levels, kind);
    GetLayouts().back()->AddControl(added);
    meters.push_back(&added);
    return added;
}

void RPeakMeters::AddScale(bool isAtRight) {
    AddScale(RGraphAxis::ForLevels(), isAtRight);
}

void RPeakMeters::AddReductionScale(bool isAtRight) {
    RGraphAxis axis{.minimum = lowestReduction, .maximum = 0};
    axis.AddMarks(-lowestReduction / 4, "{0} dB");
    AddScale(std::move(axis), isAtRight);
}

void RPeakMeters::AddScale(RGraphAxis axis, bool isAtRight) {
    auto& column = Add<RPanel>({}, false);
    column.layoutRatio.x = 0;
    column.usesParentHelp = true;
    AddName(column, " ", 38);
    if (hasReadouts) AddReadout(column).isMouseTarget = false;
    auto& scale = column.Add<RStaticAxis>("dB", std::move(axis));
    scale.isRightOrBelow = isAtRight;
    scale.hasTicks = false;
    scale.usesParentHelp = true;
    column.SetClientControl(&scale);
    GetLayouts().back()->AddControl(column);
}

void RPeakMeters::AddSpace(int32_t width) {
    auto& space = Add<RPanel>({}, false);
    space.minimalClientSize = {width, 2};
    space.layoutRatio = {};
    GetLayouts().back()->AddControl(space);
}

void RPeakMeters::ShowChannels(int32_t count) {
    const int32_t shownCount = std::min(count, barCount);
    firstChannel = std::clamp(firstChannel, 0, count - shownCount);
    if (std::exchange(channelCount, count) == count) return;
    for (RPeakMeter* const meter : meters)
        meter->ShowChannels(shownCount);
    UpdateMinimalSize();
}

void RPeakMeters::Actualise() {
    if (countChannels) ShowChannels(std::max(1, countChannels()));
    for (RPeakMeter* const meter : meters)
        if (meter->IsShown()) meter->Actualise();
}

void RPeakMeters::ShowMenu() {
    if (channelCount <= barCount) return;
    auto& menu = RHoldWindow<RMenu>(*this).Make(this);
    for (int32_t first = 0; first <= channelCount - barCount; ++first) {
        RString title("Show channels ");
        for (int32_t bar = 0; bar < barCount; ++bar)
            title += (bar > 0 ? RString(" & ") : RString()) + RString::FromInteger(first + bar + 1);
        menu.AddCheck(title, first == firstChannel, first).onChosen.Connect(this, [first](RPeakMeters& self) {
            self.firstChannel = first;
            self.Actualise();
        });
    }
    menu.ShowModeless();
}
