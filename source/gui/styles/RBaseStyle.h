#pragma once

#include <functional>
#include <memory>

#include "gui/controls/RStyle.h"
#include "gui/styles/RStyleBasics.h"

// A style that is loaded from a package. This class provides everything that doesn't depend on how controls
// are painted: pictures, fonts, colours and sizes.
//
// Load a package with LoadResources or LoadSettings, then call LoadDefinition to build the style from it.
// Without a package, it uses the one built into the library. All of these throw if they fail, and leave the
// style unchanged.
class RBaseStyle : public RStyle {
public:
    void LoadResources(RStream& stream) override;
    void SaveResources(RStream& stream) const override;
    void LoadBuiltInResources();

    // The settings are four main colours and two scale factors, "maincolor0" to "maincolor3", "ResizeX" and
    // "ResizeY". LoadSettings writes them into the package's definition.
    void LoadSettings(const RXMLItem& settings) override;
    void StoreSettings(RXMLItem& settings) const override;
    RXMLItem& GetDefinition() const;  // throws without a package
    // Saves the settings in "Style.cfg" for the next editor.
    void SaveForUser() const;
    static RString GetSettingsPath();

    void LoadDefinition() final;
    // Call this after LoadDefinition. It lays out and paints all windows again that use this style.
    void ApplyStyleToWindows();
    // Lets the user try out a change: `load` changes the package or its settings, and all open windows show
    // the result at once. If that fails, it throws and restores the previous style.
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

    void UpdateControl(RControl& control) override;  // sets isContentInverted: dark on light

protected:
    // Loads the parts that the derived style adds. It must not change anything before all of them are loaded,
    // and may enlarge the sizes in `newBasics`.
    virtual void LoadTextures(const RStylePackageReader& source, RStyleBasics& newBasics) = 0;

    const RStyleBasics& GetBasics() const noexcept { return *basics; }

    struct Package {
        RResourceTable resources;
        RString name;  // of the style, as shown to the user
    };
    void UsePackage(std::shared_ptr<Package> newPackage) noexcept { package = std::move(newPackage); }
    const std::shared_ptr<Package>& GetPackage() const noexcept { return package; }
    static std::shared_ptr<Package> ReadPackage(RStream& stream, const RString& name);
    static std::shared_ptr<Package> ReadBuiltInPackage(const RString& name);

private:
    std::shared_ptr<Package> package;
    std::shared_ptr<Package> loadedPackage;  // the package that the current style was built from
    std::unique_ptr<RStyleBasics> basics;
    std::vector<std::pair<RString, std::shared_ptr<const RBitmap>>> pictures;  // loaded by GetPicture
};
