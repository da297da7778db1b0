#pragma once

#include "gui/controls/stml/RSTMLItem.h"

// An object with a size of its own, between paragraphs or within a line of text.
class RSTMLObject : public RSTMLItem {
public:
    RSTMLLength width;
    RSTMLLength height;
    RHorizontalObjectLayout horizontalAlignment = RHorizontalObjectLayout::Left;
    RVerticalObjectLayout verticalAlignment = RVerticalObjectLayout::Center;

    virtual RSize GetNaturalSize(const RSTMLContext&) const { return {1, 1}; }

    int32_t Layout(const RSTMLContext& context, RSize available) const override;
    RSize Measure(const RSTMLContext& context, int32_t) const override { return GetNaturalSize(context); }
    int32_t GetMinimalWidth(const RSTMLContext& context) const override {
        return GetNaturalSize(context).width;
    }
    int32_t GetMinimalHeight(const RSTMLContext& context) const override {
        return GetNaturalSize(context).height;
    }
    void Draw(const RSTMLContext& context, const RRect& area, bool isInverted) const override;

protected:
    virtual void Paint(const RSTMLContext& context, const RRect& area, bool isInverted) const = 0;
};

class RSTMLLine : public RSTMLObject {
public:
    RSTMLLine() { width = {RSTMLLength::Percent, 100}; }

    int32_t thickness = 1;
    RStdColor color = RStdColor::Shape;
    uint8_t alpha = 200;
    int32_t horizontalSpace = 6;
    int32_t verticalSpace = 6;

    RSize GetNaturalSize(const RSTMLContext&) const override {
        return {2 * horizontalSpace + 1, thickness + 2 * verticalSpace};
    }

protected:
    void Paint(const RSTMLContext& context, const RRect& area, bool isInverted) const override;
};

class RSTMLRectangle : public RSTMLObject {
public:
    RColor fill{.red = 255, .alpha = 255};
    RColor border;

protected:
    void Paint(const RSTMLContext& context, const RRect& area, bool isInverted) const override;
};

// A bar from the middle to a value.
class RSTMLIndicator : public RSTMLObject {
public:
    RColor fill{.red = 255, .alpha = 255};
    RColor border{.alpha = 255};
    double value = 0;
    double minimum = 0;
    double maximum = 1;
    double middle = 0;

protected:
    void Paint(const RSTMLContext& context, const RRect& area, bool isInverted) const override;

private:
    int32_t GetX(double number, const RRect& area) const noexcept;
};

class RSTMLImage : public RSTMLObject {
public:
    RContentImage image;  // if empty, the image that RSTML::AddImage has set for the key
    int32_t key = 0;

    RSize GetNaturalSize(const RSTMLContext& context) const override;

protected:
    void Paint(const RSTMLContext& context, const RRect& area, bool isInverted) const override;

private:
    const RBitmap* Find(const RSTMLContext& context) const;
};
