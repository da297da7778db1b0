#pragma once

#include <memory>
#include <optional>
#include <variant>

#include "foundation/texts/RString.h"
#include "gui/RGeometry.h"
#include "gui/RToolkitEnums.h"
#include "gui/raster/RColor.h"
#include "gui/raster/fonts/RTextLayout.h"

class RAlphaMask;
class RBitmap;
class RDrawer;
struct RContentData;

// What a content can show instead of text and picture: a rich text, for instance. It does not change, so that
// contents can share it. The content tells it the font and the colour.
class RContentObject {
public:
    virtual ~RContentObject() = default;

    virtual void Draw(const RContentData& content, RDrawer& drawer, const RRect& area) const = 0;
    virtual RSize GetSize(const RContentData& content, RDrawer& drawer) const = 0;
    virtual bool CanWrap() const = 0;
    virtual int32_t GetMinimalWidth(const RContentData& content, RDrawer& drawer) const = 0;
    virtual int32_t GetWidthForHeight(const RContentData& content, RDrawer& drawer, int32_t height) const = 0;
    virtual RSize GetSizeForWidth(const RContentData& content, RDrawer& drawer, int32_t width) const = 0;
};

// A picture of the caller's, which stays as long as the content; a mask that shows a colour of the style; or
// a picture of the style.
using RContentImage = std::variant<std::monostate, std::shared_ptr<const RBitmap>,
                                   std::shared_ptr<const RAlphaMask>, RStdIcon, RStdBitmap>;
const RBitmap* RFindBitmap(const RContentImage& image, const RDrawer& drawer);  // null: it has none

// Where content sits in its rectangle: 1 left or 2 right, and 4 top or 8 bottom; centred without them. Left
// and right at once name no place.
enum class RAlignment : uint8_t {
    Center,
    LeftCenter,
    RightCenter,
    Unused3,
    CenterTop,
    LeftTop,
    RightTop,
    Unused7,
    CenterBottom,
    LeftBottom,
    RightBottom
};
template <>
inline constexpr REnumTable<RAlignment::RightBottom> REnumNames<RAlignment>{
    {"center,center", "left,center", "right,center", "yyy", "center,top", "left,top", "right,top", "xxx",
     "center,bottom", "left,bottom", "right,bottom"},
    0,
    "RAlignment"};

// What a control, an item of a list or a caption shows: text, a picture beside it, and how both are set.
//
//     RContentDataRef content{{.text = name, .image = RStdIcon::Load}};
struct RContentData {
    std::optional<RString> text = {};
    uint8_t textFlags = RTextFlags::Middle;  // with Dots for names that users give: they need little room
    uint8_t textAlpha = 255;
    std::optional<RStdFont> font = {};  // otherwise that of the control
    RStdColor textColor = RStdColor::Text;
    std::optional<RColor> ownTextColor = {};  // instead of the style's

    RContentImage image = {};
    uint8_t imageFlags = 0;  // RPictureFlags
    uint8_t imageAlpha = 255;
    RStdColor maskColor = RStdColor::Shape;
    bool isImageMask = false;  // a picture counts as a mask, so that it can be seen on light and on dark
    enum ImagePlace { RightOfText, LeftOfText, BelowText, AboveText } imagePlace = LeftOfText;
    int32_t imageSpace = 0;  // between both, if that is more than the style's; grows with it, as the border

    std::shared_ptr<const RContentObject> object = {};  // instead of all that

    std::optional<RPoint> border = {};           // otherwise that of the style
    RAlignment alignment = RAlignment::LeftTop;  // of the whole in its area; LeftTop fills it

    void Draw(RDrawer& drawer, const RRect& area) const;

    // All of them with the border.
    RSize ComputeSize(RDrawer& drawer) const;            // when nothing wraps it
    int32_t ComputeMinimalWidth(RDrawer& drawer) const;  // that cuts no word
    int32_t ComputeWidthForHeight(RDrawer& drawer, int32_t height) const;
    RSize ComputeSizeForWidth(RDrawer& drawer, int32_t width) const;

    bool CanWrap() const;  // trades width for height
    bool CanShorten() const { return !object && (textFlags & RTextFlags::Dots); }
    bool IsEmpty() const;  // shows nothing
};

// A content that many can show. Copying it copies nothing; changing it changes only the one's own.
class RContentDataRef {
public:
    RContentDataRef() = default;  // of an empty content
    explicit RContentDataRef(RContentData content)
        : data(std::make_shared<RContentData>(std::move(content))) {}
    static RContentDataRef FromText(const RString& text,
                                    uint8_t textFlags = RTextFlags::Middle | RTextFlags::SingleLine) {
        return RContentDataRef({.text = text, .textFlags = textFlags});
    }

    const RContentData* operator->() const noexcept { return data ? data.get() : &none; }
    const RContentData& operator*() const noexcept { return *operator->(); }
    bool IsEmpty() const noexcept { return operator->()->IsEmpty(); }

    RContentData& Change();

private:
    static const RContentData none;

    std::shared_ptr<RContentData> data;
};
