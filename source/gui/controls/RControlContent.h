#pragma once

#include "gui/controls/RControl.h"

// Base class of controls that show an RContentData: labels, buttons and the like.
class RControlContent : public RControl {
public:
    RControlContent(RControl& newParent, const RString& newName, RContentDataRef newContent = {})
        : RControl(newParent, newName), content(std::move(newContent)) {}

    virtual void SetContent(RContentDataRef newContent) {
        content = std::move(newContent);
        Invalidate();
    }
    // Returns the content that is shown now. To change it, change a copy and pass that to SetContent.
    virtual const RContentDataRef& GetContent() const { return content; }

    RSize GetMinimalContentSize() override;
    int32_t ComputePlasticSize(RAxis axis, int32_t crossSize) override;
    void PaintContent(RDrawer& drawer) override;

protected:
    virtual const RRect& GetContentRect() const { return GetRect(); }  // where the content is drawn

private:
    RContentDataRef content;
};
