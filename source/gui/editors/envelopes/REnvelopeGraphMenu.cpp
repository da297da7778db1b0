#include "gui/editors/envelopes/REnvelopeGraphMenu.h"

#include <algorithm>
#include <utility>

#include "foundation/texts/RFormatter.h"
#include "foundation/texts/RTranslate.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/editors/RCurvePicture.h"
#include "gui/editors/steps/RStepSequencerEditor.h"
#include "gui/forms/ROkCancelButtons.h"
#include "gui/forms/RShowMenu.h"

namespace {

using Point = REnvelopePoint;

// Returns an example of a curve type between two points, with some curvature.
std::function<double(double)> MakeExample(REnvelopeCurveType type) {
    using enum REnvelopeCurveType;
    Point from{.type = type, .c = 0.2};
    if (type == Mode1 || type == Mode2) from.c = 1;
    if (type == Mode3 || type == Double1) from.c = 0.9;
    if (type == Free1) from.cx = 1;
    const bool isSmooth = type == Smooth1 || type == Smooth2;
    const auto curve = isSmooth ? REnvelopeItem::MakeCubic({0, 0}, 2, {1, 1}, 3)
                                : REnvelopeItem::MakeCurve(from, {.x = 1, .y = 1});
    return [curve](double position) { return curve.GetValue(position); };
}

}  // namespace

REnvelopeGraphMenu::REnvelopeGraphMenu(REnvelopeGraph& menuOwner, const RGraphPoint& menuPosition)
    : RWindowMenu(&menuOwner, "EnvelopeMenu"), graph(menuOwner), position(menuPosition) {
    const auto [targets, isInsertable] = model.FindMenuTarget(position);
    indices = targets;
    const auto count = static_cast<int32_t>(indices.size());
    const bool isForAll = indices.size() == model.GetEnvelope().points.size();
    SetControlType(RControlType::Window);
    SetCaption(isForAll     ? RTranslate("Properties of all points")
               : count == 1 ? RTranslate("Point properties")
                            : RFormat(RTranslate("Properties of {0} points"), count),
               RCaptionType::Normal);
    isResizable = {};
    minimalClientSize.width = 700;
    hasMaximizeButton = hasMinimizeButton = false;

    RAddOk(*this);
    AddLayout<RLayoutGrid>(2);
    AddEnvelopeRows();
    if (isInsertable)
        AddCommand(*this, "Insert", "Insert point", "Creates a point at mouse position.", RStdIcon::Pencil,
                   [this] {
                       model.Insert(position);
                       CloseWithOk();
                   })
            .EnableWhile([this] { return std::ssize(model.GetEnvelope().points) < model.maximalPointCount; });
    AddCommand(*this, "StepSequencer", "Step sequencer", "Generates the envelope from step sequencer.",
               RStdIcon::Process, [this] { EditSteps(); });
    if (indices.empty()) return;
    AddPointRows();
    AddCurvatureRows();
    AddSmoothingRows();
}

// --- Changes ---------------------------------------------------------------------------------------------

// Runs a command. The graph then reports the changes.
void REnvelopeGraphMenu::Do(const std::function<void()>& command) {
    if (IsOutdated()) return CloseWindow();
    const RControlPointer self(this);
    command();
    if (self) graph.Actualise();
}

void REnvelopeGraphMenu::ChangePoints(const std::function<void(Point&)>& change) {
    Do([&] { model.ChangePoints(indices, change); });
}

RSetting REnvelopeGraphMenu::MakeFlagSetting(Flag flag) {
    return {[this, flag] { return !indices.empty() && !IsOutdated() && GetFirstPoint().Has(flag); },
            [this, flag](double isOn) {
                ChangePoints([&](Point& point) {
                    point.flags &= static_cast<uint8_t>(~flag);
                    if (isOn) point.flags |= flag;
                });
            }};
}

RSetting REnvelopeGraphMenu::MakeSwitch(bool REnvelope::*option) {
    return {[this, option] { return model.GetEnvelope().*option; },
            [this, option](double isOn) {
                Do([&] { model.ChangeSettings([&](REnvelope& envelope) { envelope.*option = isOn != 0; }); });
            }};
}

// Adds a check box whose text can wrap.
RCheckBox& REnvelopeGraphMenu::AddOption(RControl& parent, const RString& rowName, const RString& title,
                                         const RString& info, const RSetting& setting) {
    auto& box = parent.Add<RCheckBoxWithInfo>(rowName, RTranslate(title), RTranslate(info));
    box.isPlastic = true;
    parent.GetLayouts().back()->AddControl(box);
    RBind(box, setting);
    return box;
}

RRow REnvelopeGraphMenu::AddCommand(RControl& parent, const RString& rowName, const RString& title,
                                    const RString& info, RStdIcon icon, std::function<void()> command) {
    auto& button = parent.Add<RButtonWithInfo>(rowName, RTranslate(title), RTranslate(info), icon);
    parent.GetLayouts().back()->AddControl(button);
    return RBindPress(button, [this, command = std::move(command)] { Do(command); });
}

// --- Rows ------------------------------------------------------------------------------------------------

void REnvelopeGraphMenu::AddEnvelopeRows() {
    AddOption(*this, "DrawingMode", "Drawing mode",
              "Drawing mode hides smoothing and curvatures and lets you draw the shape.",
              MakeSwitch(&REnvelope::drawingMode));
    const auto isLocked = [this] {
        if (IsOutdated()) return false;
        return std::all_of(indices.begin(), indices.end(), [&](size_t index) {
            return model.GetEnvelope().points[index].Has(Point::Locked);
        });
    };
    AddOption(*this, "Locked", "Locked", "Locked points cannot be moved or changed.",
              {isLocked, MakeFlagSetting(Point::Locked).set});
    const RString snap = "In snap to grid mode most operations are moved to the nearest grid.";
    AddUnitsButton(
        AddOption(*this, "SnaptogridX", "Snap to grid X", snap, MakeSwitch(&REnvelope::snapToGridX)),
        &REnvelope::overrideUnitsX);
    AddUnitsButton(
        AddOption(*this, "SnaptogridY", "Snap to grid Y", snap, MakeSwitch(&REnvelope::snapToGridY)),
        &REnvelope::overrideUnitsY);
}

void REnvelopeGraphMenu::AddUnitsButton(RCheckBox& snap, int32_t REnvelope::*units) {
    const auto choose = [this, units](int32_t count) {
        Do([&] { model.ChangeSettings([&](REnvelope& envelope) { envelope.*units = count; }); });
    };
    auto& button = snap.Add<RButton>("Menu", RContentDataRef({.image = RStdIcon::Process}));
    snap.AddLayout<RLayoutRight>().AddControl(button);
    RBindPress(button, [this, units, choose] {
        const int32_t current = model.GetEnvelope().*units;
        std::vector<RMenuRow> rows{
            {.title = "Disable", .choose = [choose] { choose(0); }, .isChecked = current == 0}};
        for (int32_t count = 3; count <= 16; ++count)
            rows.push_back({.title = RString::FromInteger(count),
                            .choose = [choose, count] { choose(count); },
                            .isChecked = current == count});
        RShowMenu(*this, rows);
    });
}

void REnvelopeGraphMenu::AddPointRows() {
    if (indices.size() > 2)
        AddCommand(*this, "Distribute", "Distribute points", "Makes all points equally spaced.",
                   RStdIcon::Process, [this] { model.Distribute(indices); });
    AddCommand(*this, "Randomize", "Randomize", "Modifies Y coordinates slightly.", RStdIcon::Process,
               [this] { model.Randomize(indices); });
    AddCommand(*this, "Clear", "Clear points", "Deletes all points.", RStdIcon::Delete, [this] {
        model.Delete(indices);
        CloseWithOk();
    }).EnableWhile([this] { return std::ssize(model.GetEnvelope().points) > model.minimalPointCount; });
}

void REnvelopeGraphMenu::AddCurvatureRows() {
    AddLayout<RLayoutTop>();
    RPanel& panel = RAddPanel(*this, "Curvature", "Curvature");
    auto& types = panel.AddLayout<RLayoutGrid>(6);
    const RSetting setting{
        [this] { return IsOutdated() || indices.empty() ? -1 : static_cast<double>(GetFirstPoint().type); },
        [this](double type) {
            ChangePoints([&](Point& point) { point.type = static_cast<REnvelopeCurveType>(type); });
        }};
    for (int32_t type = 0; type < REnumCount<REnvelopeCurveType>; ++type) {
        const auto curve = static_cast<REnvelopeCurveType>(type);
        auto& button = panel.Add<RButton>(RFormat("Value{0}", type));
        button.SetContent(RContentDataRef({.text = RGetEnumName(curve),
                                           .textFlags = RTextFlags::Center | RTextFlags::SingleLine,
                                           .image = RMakeCurvePicture(*this, {42, 42}, MakeExample(curve)),
                                           .imagePosition = RContentData::AboveText}));
        button.SetHelp(RTranslate(RString::FromStaticText(RGetEnvelopeCurveInfo(curve).help)));
        types.AddControl(button);
        RBindChoice(button, setting, type);
    }
    panel.AddLayout<RLayoutTop>();
    AddCommand(panel, "Clear", "Clear curvature", "Makes the curvature default value, thus straight line.",
               RStdIcon::Delete,
               [this] { model.ChangePoints(indices, [](Point& point) { point.c = point.cx = 0; }); });
}

void REnvelopeGraphMenu::AddSmoothingRows() {
    AddLayout<RLayoutTop>();
    RPanel& panel = RAddPanel(*this, "Smoothing", "Smoothing");
    panel.isPlastic = true;
    panel.AddLayout<RLayoutGrid>(2);
    AddOption(panel, "LockSides", "Lock sides", "If enabled smoothing factor will be equal on both sides.",
              MakeFlagSetting(Point::LockSides));
    AddOption(panel, "Proportional", "Proportional",
              "If enabled the smoothing area size will be defined by the smaller side.",
              MakeFlagSetting(Point::Proportional));
    panel.AddLayout<RLayoutGrid>();
    AddOption(panel, "FasterSmoothness", "Faster smoothing",
              "Enables slightly faster algorithm, which can however often cause unnecessary curving.",
              {[this] {
                   return !indices.empty() && !IsOutdated() &&
                          GetFirstPoint().smoothingType != REnvelopeSmoothingType::Mode1;
               },
               [this](double isFaster) {
                   ChangePoints([&](Point& point) {
                       point.smoothingType =
                           isFaster ? REnvelopeSmoothingType::Mode2 : REnvelopeSmoothingType::Mode1;
                   });
               }});
    AddCommand(panel, "Clear", "Clear smoothing", "Makes the smoothing length zero, thus disabled.",
               RStdIcon::Delete, [this] {
                   model.ChangePoints(indices, [](Point& point) { point.smoothX1 = point.smoothX2 = 0; });
               });
}

// The graph keeps the steps for the next time.
void REnvelopeGraphMenu::EditSteps() {
    const REnvelope& envelope = model.GetEnvelope();
    const RControlPointer<REnvelopeGraphMenu> self(this);
    RStepSequence steps = graph.GetSteps();
    RStepSequencerEditor editor(this, "EnvelopeStepSequencerEditor", steps, {envelope.minY, envelope.maxY});
    const RModalValue result = editor.ShowModal();
    if (!self || result != RModalValue::Ok) return;
    graph.GetSteps() = steps;
    if (!IsOutdated()) model.LoadSteps(steps);
    CloseWithOk();
}
