#include "gui/styles/RBaseStyle.h"

#include "foundation/RException.h"
#include "gui/controls/RWindow.h"
#include "module/RModule.h"
#include "module/RModuleReference.h"
#include "streams/RFile.h"
#include "values/RRounding.h"

// --- Its package -----------------------------------------------------------------------------------------

std::shared_ptr<RBaseStyle::Package> RBaseStyle::ReadPackage(RStream& stream, const RString& name) {
    auto newPackage = std::make_shared<Package>();
    newPackage->resources.Load(stream);
    newPackage->name = name;
    return newPackage;
}

std::shared_ptr<RBaseStyle::Package> RBaseStyle::ReadBuiltInPackage(const RString& name) {
    const RModuleReference module;
    return ReadPackage(RGetModule()->GetResources().FindResource("rstyle").GetStream(), name);
}

void RBaseStyle::LoadResources(RStream& stream) {
    package = ReadPackage(stream, package ? package->name : RString());
}

void RBaseStyle::LoadBuiltInResources() {
    package = ReadBuiltInPackage(package ? package->name : RString());
}

void RBaseStyle::SaveResources(RStream& stream) const {
    GetDefinition();
    package->resources.Save(stream);
}

RXMLItem& RBaseStyle::GetDefinition() const {
    if (!package) throw RException("Style resources have not been loaded.");
    return package->resources.GetTable();
}

// --- User settings ---------------------------------------------------------------------------------------

namespace {

constexpr int64_t mainColorCount = 4;
RString MainColor(int64_t index) {
    return "maincolor" + RString::FromInteger(index);
}

}  // namespace

void RBaseStyle::LoadSettings(const RXMLItem& settings) {
    RXMLItem& definition = GetDefinition();
    for (int64_t i = 0; i < mainColorCount; ++i)
        if (const RString* const color = settings.FindAttribute(MainColor(i)))
            definition.SetAttribute(MainColor(i), *color);
    const RStyleScale scale = RStyleScale::From(settings);
    definition.SetAttributeDouble("ResizeX", scale.x);
    definition.SetAttributeDouble("ResizeY", scale.y);
}

void RBaseStyle::StoreSettings(RXMLItem& settings) const {
    const RXMLItem& definition = GetDefinition();
    for (int64_t i = 0; i < mainColorCount; ++i)
        settings.SetAttribute(MainColor(i), definition.GetRequiredAttribute(MainColor(i)));
    const RStyleScale scale = RStyleScale::From(definition);
    settings.SetAttributeDouble("ResizeX", scale.x);
    settings.SetAttributeDouble("ResizeY", scale.y);
}

RString RBaseStyle::GetSettingsPath() {
    return RFile::CombinePath(RModule::GetModuleDataPath(), "Style.cfg");
}

void RBaseStyle::SaveForUser() const {
    RXMLItem settings("StyleConfiguration");
    StoreSettings(settings);
    settings.SaveToFile(GetSettingsPath(), true);
}

void RBaseStyle::LoadDefinition() {
    if (!package) LoadBuiltInResources();
    try {
        const RStylePackageReader source(package->resources);
        auto newBasics = std::make_unique<RStyleBasics>(source);
        LoadTextures(source, *newBasics);
        basics = std::move(newBasics);
        pictures.clear();
        loadedPackage = package;
    } catch (...) {
        package = loadedPackage;
        throw;
    }
}

void RBaseStyle::ApplyStyleToWindows() {
    const std::vector<RControlPointer<RWindow>> windows(RWindow::GetAll().begin(), RWindow::GetAll().end());
    for (const RControlPointer<RWindow>& window : windows) {  // resizing one may close others
        if (!window || &window->GetStyleInUse() != this) continue;
        window->ApplyStyle();
        // If the window has grown beyond the edge of the screen, its buttons would be out of reach.
        if (window && !window->IsEmbedded()) window->SetScreenPosition(window->GetScreenPosition());
    }
}

void RBaseStyle::Change(const std::function<void()>& load) {
    RXMLItem previousSettings;
    StoreSettings(previousSettings);
    const std::shared_ptr<Package> previousPackage = package;
    try {
        load();
        LoadDefinition();
    } catch (...) {
        package = previousPackage;
        RBaseStyle::LoadSettings(previousSettings);
        throw;
    }
    ApplyStyleToWindows();
}

// --- Queries by controls ---------------------------------------------------------------------------------

std::shared_ptr<const RBitmap> RBaseStyle::GetPicture(const RString& name) {
    for (const auto& [pictureName, picture] : pictures)
        if (pictureName == name) return picture;
    const RModuleReference module;
    RResourceTable::Entry* const found = loadedPackage->resources.FindOptionalResource(name);
    RResourceTable::Entry& entry = found ? *found : RGetModule()->GetResources().FindResource(name);
    const double factor = basics->scale.Uniform();
    auto picture = std::make_shared<const RBitmap>(RStoredPicture(entry).Fit({factor, factor}));
    return pictures.emplace_back(name, std::move(picture)).second;
}

RColor RBaseStyle::GetColor(RStdColor color, const RControl* control, uint8_t paintState) const {
    RColor result = basics->colors[color];
    if (!control) return result;
    result.alpha = RNarrow<uint8_t>(result.alpha * basics->stateAlphas.Get(paintState));

    const bool isInverted = control->isContentInverted != control->isItemInverted;
    RColor::HSV hsv = result.GetHSV();
    if (color >= RStdColor::Red) {
        // Signal colours follow the brightness of the text, so that they can be read beside it.
        const int text = basics->colors[RStdColor::Text].Brightest();
        hsv.value = static_cast<uint8_t>(2 * hsv.value / 3 + (isInverted ? 255 - text : text) / 3);
    } else if (isInverted) {
        hsv.value = static_cast<uint8_t>(255 - hsv.value);
    } else {
        return result;
    }
    return RColor::FromHSV(hsv, result.alpha);
}

uint8_t RBaseStyle::GetTextShadowAlpha(const RControl& control) const {
    return basics->contentRendering[control.GetControlType()].textShadowAlpha;
}

RSize RBaseStyle::GetDefaultSize(const RControl& control) const {
    return basics->defaultSizes[control.GetControlType()].Union(GetMinimalSize(control));
}

RSize RBaseStyle::GetMinimalSize(const RControl& control) const {
    return basics->minimalSizes[control.GetControlType()];
}

void RBaseStyle::UpdateControl(RControl& control) {
    int32_t invert = -1;
    for (const RControl* ancestor = &control; ancestor && invert != 0 && invert != 1;
         ancestor = ancestor->GetParent())
        invert = basics->contentRendering[ancestor->GetControlType()].invert;
    control.isContentInverted = invert == 1;
}
