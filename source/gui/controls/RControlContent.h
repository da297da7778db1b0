#pragma once

#include "gui/controls/RControl.h"

// A control that shows a content: labels, buttons and their like.
class RControlContent : public RControl {
public:
    RControlContent(RControl& newParent, const RString& newName, RContentDataRef newContent = {})
        : RControl(newParent, newName), content(std::move(newContent)) {}

    virtual void SetContent(RContentDataRef newContent) {
        content = std::move(newContent);
        Invalidate();
    }
    // What it shows at the moment. Changes go into the copy that SetContent gets.
    virtual const RContentDataRef& GetContent() const { return content; }

    RSize GetMinimalContentSize() override;
    int32_t ComputePlasticSize(RAxis axis, int32_t across) override;
    void PaintContent(RDrawer& drawer) override;

protected:
    virtual const RRect& GetContentRect() const { return GetRect(); }  // where it stands

private:
    RContentDataRef content;
};
