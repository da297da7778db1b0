#pragma once

#include <functional>
#include <memory>

#include "gui/controls/RStyle.h"
#include "gui/styles/RStyleBasics.h"

// A style that is made of a package, and answers from it whatever does not depend on how controls are
// painted.
//
// The package comes from LoadResources or LoadSettings, and LoadDefinition makes the style of it; without
// any, it takes the one that the library carries. When something fails, these throw, and the style stays as
// it was.
class RBaseStyle : public RStyle {
public:
    void LoadResources(RStream& stream) override;
    void SaveResources(RStream& stream) const override;
    void LoadBuiltInResources();

    // Four main colours and two factors for the size, "maincolor0" to "maincolor3", "ResizeX" and "ResizeY".
    // They go into the package's definition.
    void LoadSettings(const RXMLItem& settings) override;
    void StoreSettings(RXMLItem& settings) const override;
    RXMLItem& GetDefinition() const;  // throws without a package
    // For the next editor, in "Style.cfg".
    void SaveForUser() const;
    static RString GetSettingsPath();

    void LoadDefinition() final;
    // After that: measures and paints all windows anew that have this style. They grow as it has grown.
    void ApplyStyleToWindows(RStyleScale growth = {});
    // For a user who tries something: `load` changes the package or its settings, and all open windows show
    // it at once. When that fails it throws, and everything stays as it was.
    void Change(const std::function<void()>& load);

    const RBitmap& GetIcon(RStdIcon icon) override { return basics->icons[icon]; }
    const RBitmap& GetBitmap(RStdBitmap bitmap) override { return basics->bitmaps[bitmap]; }
    std::shared_ptr<const RBitmap> GetPicture(const RString& name) override;
    RFont& GetFont(RStdFont font) override { return basics->fonts[font]; }
    RCursor& GetCursor(RStdCursor cursor) override { return basics->cursors[cursor]; }
    int32_t GetStdSpace(RStdSpace space) const override { return basics->spaces[space]; }
    RColor GetColor(RStdColor color, const RControl* control, uint8_t paintState) const override;
    uint8_t GetTextShadowAlpha(const RControl& control) const override;

    int32_t ScaleX(int32_t pixels) const override { return basics->scale.X(pixels); }
    int32_t ScaleY(int32_t pixels) const override { return basics->scale.Y(pixels); }
    RSize GetDefaultSize(const RControl& control) const override;
    RSize GetMinimalSize(const RControl& control) const override;

    void UpdateControl(RControl& control) override;  // whether it shows dark contents on light

protected:
    // The derived style makes its own part. It changes nothing before all of it is there, and may make the
    // sizes larger.
    virtual void LoadTextures(const RStyleSource& source, RStyleBasics& newBasics) = 0;

    const RStyleBasics& GetBasics() const noexcept { return *basics; }

    struct Package {
        RResourceTable resources;
        RString name;  // of the style, as the user chooses it
    };
    void UsePackage(std::shared_ptr<Package> newPackage) noexcept { package = std::move(newPackage); }
    const std::shared_ptr<Package>& GetPackage() const noexcept { return package; }
    static std::shared_ptr<Package> ReadPackage(RStream& stream, const RString& name);
    static std::shared_ptr<Package> ReadBuiltInPackage(const RString& name);

private:
    std::shared_ptr<Package> package;
    std::shared_ptr<Package> loadedPackage;  // the one that the style shows
    std::unique_ptr<RStyleBasics> basics;
    std::vector<std::pair<RString, std::shared_ptr<const RBitmap>>> pictures;  // that somebody has asked for
};
