#include "gui/descriptions/RDescribedKinds.h"
#include "gui/editors/colors/RColorButton.h"
#include "gui/editors/colors/RColorDialog.h"
#include "gui/editors/waveforms/RSignalGeneratorEditor.h"
#include "gui/graphs/RGraphEditor.h"
#include "gui/graphs/RVector2DEditor.h"
#include "values/RNumberText.h"
#include "values/RUnitText.h"

namespace {

void ReadVector(RVector2DEditor& editor, RDescribedElement& element) {
    RReadControl(editor, element);
    if (const auto value = element.Find("value")) {
        const auto [x, y] = RParseDoublePair(value->To<RString>());
        editor.SetValue({x, y});
    }
}

// An editor that owns its waveform. The waveform is in a base class, so that it is created first.
struct OwnWaveform {
    RSignalGenerator waveform;
};
class WaveformEditor final : OwnWaveform, public RSignalGeneratorEditor {
public:
    WaveformEditor(RControl& newParent, const RString& newName)
        : RSignalGeneratorEditor(newParent, newName, waveform, REditorMode{}) {}

    void SetShape(double position) {
        waveform.shapePosition = position;
        waveform.ComputeTable();
    }
    bool SaveState(RXMLItem& item) const override {
        RSignalGeneratorEditor::SaveState(item);
        RSignalGenerator copy;
        copy.Assign(waveform);
        copy.Save(*item.GetOrCreateSubItem("value"));
        return true;
    }
    void LoadState(const RXMLItem& item) override {
        const RControlPointer self(this);
        RSignalGeneratorEditor::LoadState(item);
        RXMLItem* const value = item.FindSubItem("value");
        if (!self || !value) return;
        waveform.Load(*value);
        GetWindow().Refresh();
    }
};

void ReadWaveform(WaveformEditor& editor, RDescribedElement& element) {
    RReadControl(editor, element);
    const auto type = element.Find("type");
    if (!type) return;
    const auto name = type->To<RString>();
    double position = 0;
    if (!RTextToShapeMix(name, position)) RThrow("There is no shape \"{0}\".", name);
    editor.SetShape(position);
}

RControl& MakeColorSelectButton(RControl& parent, RDescribedElement& element) {
    auto& button = parent.Add<RColorButton>(element.GetText("id"));
    RBindPress(button, [&button] {
        const auto show = [&button](RColor color) {
            button.SetColor(color);
            button.PostChangeEvent();
        };
        if (const auto chosen = RAskColor(button, button.GetColor(), show)) show(*chosen);
    });
    return button;
}

RControl& MakeColorEditor(RControl& parent, RDescribedElement& element) {
    auto& editor = parent.Add<RColorEditor>(element.GetText("id"));
    editor.SetControlType(RControlType::Panel);  // with a caption, for its buttons
    editor.SetCaptionType(RCaptionType::Small);
    editor.AddButtons(editor);
    return editor;
}

template <class T, auto read>
void ReadColor(T& control, RDescribedElement& element) {
    read(control, element);
    const auto color = element.Find("color");
    if (!color) return;
    const auto text = color->To<RString>();
    int32_t digitCount = 0;
    text.ToInteger(16, &digitCount);
    if (digitCount < text.Length()) color->Remark(RFormat("\"{0}\" is no color such as FF8000.", text));
    control.SetColor(RColor::FromHexText(text));
}

}  // namespace

std::span<const RDescribedControl> RGetDescribedEditors() {
    static constexpr RDescribedControl editors[] = {
        {"grapheditor", RMake<RGraphEditor>, RReadControl},
        {"vector2deditor", RMake<RVector2DEditor>, RRead<ReadVector>},
        {"coloreditor", MakeColorEditor, RRead<ReadColor<RColorEditor, RReadControl>>, 50},
        {"colorselectbutton", MakeColorSelectButton, RRead<ReadColor<RColorButton, RReadButton>>},
        {"signalgeneratoreditor", RMake<WaveformEditor>, RRead<ReadWaveform>, 100}};
    return editors;
}
