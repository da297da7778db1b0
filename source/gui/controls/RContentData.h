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

// Something that a content shows instead of text and image: rich text, for instance. Objects are immutable,
// so that several contents can share one. Font and colour come from the content.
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

// The image of a content: none, a bitmap from the caller, a mask that is filled with a colour of the style,
// or an icon or bitmap of the style.
using RContentImage = std::variant<std::monostate, std::shared_ptr<const RBitmap>,
                                   std::shared_ptr<const RAlphaMask>, RStdIcon, RStdBitmap>;
const RBitmap* RFindBitmap(const RContentImage& image, const RDrawer& drawer);  // null if there is none

// Alignment of content in its rectangle, as bits: 1 left, 2 right, 4 top, 8 bottom. Without a bit for an
// axis, it is centred there. Left and right together are invalid.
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

// The content of a control, a list item or a caption: a text, an image beside it, and how both are arranged.
//
//     RContentDataRef content{{.text = name, .image = RStdIcon::Load}};
struct RContentData {
    std::optional<RString> text = {};
    uint8_t textFlags = RTextFlags::Middle;  // names from users: add SingleLine and Dots, to shorten them
    uint8_t textAlpha = 255;
    std::optional<RStdFont> font = {};  // default: the font of the control
    RStdColor textColor = RStdColor::Text;
    std::optional<RColor> ownTextColor = {};  // replaces textColor

    RContentImage image = {};
    uint8_t imageFlags = 0;  // RPictureFlags
    uint8_t imageAlpha = 255;
    RStdColor maskColor = RStdColor::Shape;
    bool isImageMask = false;  // uses the bitmap's shape only, in maskColor: visible on light and on dark
    enum ImagePosition { RightOfText, LeftOfText, BelowText, AboveText } imagePosition = LeftOfText;
    int32_t imageSpace = 0;  // minimal distance between text and image; scales with the style, like border

    std::shared_ptr<const RContentObject> object = {};  // replaces text and image

    std::optional<RPoint> border = {};           // default: the border of the style
    RAlignment alignment = RAlignment::LeftTop;  // of text and image together; LeftTop fills the area

    void Draw(RDrawer& drawer, const RRect& area) const;

    // All sizes include the border.
    RSize ComputeSize(RDrawer& drawer) const;            // without wrapping
    int32_t ComputeMinimalWidth(RDrawer& drawer) const;  // without breaking a word; Dots shorten the text
    int32_t ComputeWidthForHeight(RDrawer& drawer, int32_t height) const;
    RSize ComputeSizeForWidth(RDrawer& drawer, int32_t width) const;

    bool CanWrap() const;  // gets higher when it has less width
    bool CanShorten() const { return !object && (textFlags & RTextFlags::Dots); }
    bool IsEmpty() const;  // shows nothing
};

// A content that several controls can share. Copies share the data until one of them calls Change.
class RContentDataRef {
public:
    RContentDataRef() = default;  // refers to an empty content
    explicit RContentDataRef(RContentData content)
        : data(std::make_shared<RContentData>(std::move(content))) {}
    static RContentDataRef FromText(const RString& text,
                                    uint8_t textFlags = RTextFlags::Middle | RTextFlags::SingleLine) {
        return RContentDataRef({.text = text, .textFlags = textFlags});
    }

    const RContentData* operator->() const noexcept { return data ? data.get() : &emptyContent; }
    const RContentData& operator*() const noexcept { return *operator->(); }
    bool IsEmpty() const noexcept { return operator->()->IsEmpty(); }

    RContentData& Change();

private:
    static const RContentData emptyContent;

    std::shared_ptr<RContentData> data;
};
