#pragma once

#include "gui/controls/stml/RSTMLItem.h"

// Rich text with mark-up, for everything that shows an RContentData:
//
//     label.SetContent(RSTML::MakeContent("<center><b>Delay</b><p>Two taps"));
//
// Styles, until they are closed: b bold, i italic, s small, l1 to l4 large, normal; cd, cred, cgreen, cblue,
// clight, cdark colours; ci inverse; alpha value=128.
// Paragraphs: p; left, center, right and justify also align the paragraphs after it. "&#10;" breaks a line.
// Tables: tr height padding cellspaces border borderalpha, with td width valign padding autosize border
// borderalpha in it. td and paragraphs have backgrounds: invert, fillalpha, fill. li size=2 is a list's item.
// In the text, or between paragraphs: img icon, bitmap, number or id; hline; rectangle; indicator value min
// max middle. All of these have width, height, align and valign.
// <tagset name="key"><b><cred></tagset> defines a tag <key> that stands for these tags.
//
// Widths and heights are in pixels, "50%", or spaces of the style by their names.
class RSTML : public RContentObject {
public:
    // Throws if the mark-up is invalid. Text from other sources must be escaped first.
    explicit RSTML(const RString& markup, bool isSingleLine = false);

    static RString Escape(const RString& text);
    static RContentDataRef MakeContent(const RString& markup) {
        return RContentDataRef({.object = std::make_shared<RSTML>(markup)});
    }

    // Sets the image of <img number=key>. Call it before the text is shown.
    void AddImage(int32_t key, RContentImage image) { images[key] = std::move(image); }

    const RSTMLContainer& GetRoot() const noexcept { return root; }

    void Draw(const RContentData& content, RDrawer& drawer, const RRect& area) const override;
    RSize GetSize(const RContentData& content, RDrawer& drawer) const override;
    bool CanWrap() const override { return root.CanWrap(); }
    int32_t GetMinimalWidth(const RContentData& content, RDrawer& drawer) const override;
    int32_t GetWidthForHeight(const RContentData& content, RDrawer& drawer, int32_t height) const override;
    RSize GetSizeForWidth(const RContentData& content, RDrawer& drawer, int32_t width) const override;

private:
    RSTMLContext MakeContext(const RContentData& content, RDrawer& drawer) const;

    RSTMLContainer root;
    RSTMLImages images;
};
