#include "adapter/RBands.h"

#include <algorithm>

#include "foundation/RThrow.h"
#include "values/RLogFrequency.h"
#include "values/RUnitText.h"

namespace {

// Where the bands meet in the usual layouts, in Hz.
constexpr double defaultLimits[RBands::maximalCount][RBands::maximalLimitCount] = {
    {}, {1000}, {200, 2000}, {200, 1000, 5000}, {100, 500, 2000, 8000}, {100, 300, 1000, 3000, 8000}};

void StoreValue(const RStoreContext& context, const RString& name, RPluginParameter& parameter) {
    double value = parameter.value.Get();
    context.Store(name, value);
    if (!context.saving) parameter.value.Set(value);
}

// On the clipboard, the key of each limit and flag is the word without its first `index` letters.
RString GetLayoutKey(const RString& word, int32_t index) {
    return word.SubString(index);
}

}  // namespace

RBands::RBands(RAudioEffectPluginHost& firstEffect, RPluginFunction effectFunction, int32_t firstCount) {
    for (int32_t band = 0; band < maximalCount; ++band) {
        const RString number = RString::FromInteger(band + 1);
        RBand& item = (*this)[band];
        item.gain = {.name = "Band gain " + number,
                     .value = RParameterValue::MakeDecibels(-24, 24, 0),
                     .isRandomizable = false};
        item.panorama = {.name = "Band panorama " + number,
                         .value = RParameterValue::MakeFloat(-1, 1, 0, &RUnit::Pan),
                         .isRandomizable = false};
        if (band > 0)
            otherEffects.push_back(RAudioEffectPluginHost::Make(firstEffect.GetName(), effectFunction));
        item.host = band > 0 ? otherEffects.back().get() : &firstEffect;
        item.effect = &item.host->GetEffect();
    }
    for (int32_t limit = 0; limit < maximalLimitCount; ++limit)
        GetLimit(limit) = {.name = "Band limit " + RString::FromInteger(limit + 1),
                           .value = RParameterValue::MakeLogFrequency(20)};
    bands[0].effect->SaveParameters(defaultSettings);
    SetDefault(firstCount);
}

std::array<double, RBands::maximalLimitCount> RBands::GetLimitFrequencies() const noexcept {
    std::array<double, maximalLimitCount> frequencies{};
    double lowest = 0;
    for (int32_t limit = 0; limit < count - 1; ++limit)
        frequencies[static_cast<size_t>(limit)] = lowest =
            std::max(lowest, RFromLogFrequency(GetLimit(limit).GetValue()));
    return frequencies;
}

void RBands::RaiseCrossedLimits() {
    for (int32_t limit = 1; limit < count - 1; ++limit) {
        const double previous = GetLimit(limit - 1).value.Get();
        if (previous >= GetLimit(limit).value.Get()) GetLimit(limit).value.Set(previous + 1e-10);
    }
}

bool RBands::IsSoloed(int32_t band) const noexcept {
    if (count <= 1 || (*this)[band].isMuted) return false;
    return std::count_if(bands.begin(), bands.begin() + count,
                         [](const RBand& item) { return item.isMuted; }) == count - 1;
}

void RBands::SetSoloed(int32_t band, bool isSoloed) noexcept {
    for (int32_t other = 0; other < count; ++other)
        (*this)[other].isMuted = isSoloed && other != band;
}

void RBands::SetExpanded(int32_t band) noexcept {
    SetSoloed(band, band >= 0);
    expanded = band;
}

// --- Sound ------------------------------------------------------------------------------------------------

void RBands::Prepare(int32_t newChannelCount, double newSampleRate) {
    channelCount = newChannelCount;
    sampleRate = newSampleRate;
    for (preparedCount = 0; preparedCount < count; ++preparedCount)
        PrepareEffect(preparedCount);
    for (RBand& band : bands) {
        RBand::Sound& sound = band.sound;
        for (RGainGlide* const glide :
             {&sound.gain, &sound.panorama, &sound.wet, &sound.dry, &sound.expanded})
            glide->Prepare(sampleRate);
        sound.declickers.assign(static_cast<size_t>(channelCount), {});
    }
}

void RBands::PrepareEffect(int32_t band) {
    (*this)[band].effect->PrepareWithParameters(std::max(1, channelCount), sampleRate);
}

void RBands::ResetSound(bool keepsFrozen) {
    for (int32_t band = 0; band < preparedCount; ++band)
        (*this)[band].effect->Reset(keepsFrozen);
}

void RBands::SetCount(int32_t newCount) {
    // The highest remaining band takes over the range of the removed ones, which interrupts its input.
    for (int32_t band = newCount - 1; newCount < count && band < count; ++band)
        (*this)[band].sound.isInterrupted = true;
    for (int32_t band = count; band < newCount; ++band) {
        // Clears the old echoes of a band that is used again.
        RBand& added = (*this)[band];
        if (band < preparedCount && added.sound.IsSilent()) added.effect->Reset(false);
    }
    for (; sampleRate > 0 && preparedCount < newCount; ++preparedCount)
        PrepareEffect(preparedCount);
    count = newCount;
    expanded = -1;
}

// --- Layout -----------------------------------------------------------------------------------------------

void RBands::SetDefault(int32_t newCount) {
    newCount = std::clamp(newCount, 1, maximalCount);
    ++layoutNumber;
    for (int32_t limit = 0; limit < newCount - 1; ++limit)
        GetLimit(limit).value.Set(RToLogFrequency(defaultLimits[newCount - 1][limit]));
    for (int32_t band = 0; band < newCount; ++band) {
        RBand& item = (*this)[band];
        item.gain.value.Set(0);
        item.panorama.value.Set(0);
        item.isMuted = item.isBypassed = false;
        Reset(band);
    }
    SetCount(newCount);
}

void RBands::Reset(int32_t band) {
    (*this)[band].effect->LoadParameters(defaultSettings);
}

void RBands::CopySettings(int32_t from, int32_t to) {
    const RBand& source = (*this)[from];
    RBand& target = (*this)[to];
    target.gain.value.Set(source.gain.value.Get());
    target.panorama.value.Set(source.panorama.value.Get());
    target.isMuted = source.isMuted;
    target.isBypassed = source.isBypassed;
    RXMLItem settings;
    source.effect->SaveParameters(settings);
    target.effect->LoadParameters(settings);
}

void RBands::Insert(int32_t band, double logFrequency, bool isBelow) {
    if (count >= maximalCount || band < 0 || band >= count) return;
    ++layoutNumber;
    const auto [lowest, highest] =
        std::minmax({band > 0 ? GetLimit(band - 1).value.Get() : limits[0].value.minimum,
                     band < count - 1 ? GetLimit(band).value.Get() : limits[0].value.maximum});
    for (int32_t limit = count - 2; limit >= band; --limit)
        GetLimit(limit + 1).value.Set(GetLimit(limit).value.Get());
    GetLimit(band).value.Set(std::clamp(logFrequency, lowest, highest));

    SetCount(count + 1);
    for (int32_t i = count - 1; i > band; --i)
        CopySettings(i - 1, i);
    const int32_t newBand = isBelow ? band : band + 1;
    (*this)[newBand].isMuted = (*this)[newBand].isBypassed = false;
    Reset(newBand);
}

void RBands::Delete(int32_t band) {
    if (count <= 1 || band < 0 || band >= count) return;
    ++layoutNumber;
    for (int32_t limit = band; limit < count - 2; ++limit)
        GetLimit(limit).value.Set(GetLimit(limit + 1).value.Get());
    for (int32_t i = band; i < count - 1; ++i)
        CopySettings(i + 1, i);
    SetCount(count - 1);
}

void RBands::SortLimits() {
    std::vector<double> sorted;
    for (int32_t limit = 0; limit < count - 1; ++limit)
        sorted.push_back(GetLimit(limit).value.Get());
    std::sort(sorted.begin(), sorted.end());
    for (int32_t limit = 0; limit < count - 1; ++limit)
        GetLimit(limit).value.Set(sorted[static_cast<size_t>(limit)]);
}

void RBands::SaveLayout(RXMLItem& item) const {
    item.SetAttributeInt("BandCount", count);
    for (int32_t limit = 0; limit < count - 1; ++limit)
        item.SetAttributeDouble(GetLayoutKey("BandLimit", limit),
                                limits[static_cast<size_t>(limit)].value.Get());
    for (int32_t band = 0; band < count; ++band) {
        item.SetAttributeInt(GetLayoutKey("BandMute", band), (*this)[band].isMuted);
        item.SetAttributeInt(GetLayoutKey("BandBypass", band), (*this)[band].isBypassed);
    }
}

void RBands::LoadLayout(const RXMLItem& item) {
    int32_t newCount = count;
    RFromStoredText(item.GetAttribute("BandCount", RString::FromInteger(count)), newCount);
    if (newCount < 1 || newCount > maximalCount) RThrow("Invalid number of bands.");

    SetCount(newCount);
    RXMLItem copy(item);
    const RStoreContext context = RStoreContext::Load(copy);
    for (int32_t limit = 0; limit < count - 1; ++limit)
        StoreValue(context, GetLayoutKey("BandLimit", limit), GetLimit(limit));
    for (int32_t band = 0; band < count; ++band) {
        context.Store(GetLayoutKey("BandMute", band), (*this)[band].isMuted);
        context.Store(GetLayoutKey("BandBypass", band), (*this)[band].isBypassed);
    }
}

void RBands::Store(const RStoreContext& context) {
    int32_t newCount = count;
    context.Store("BandCount", newCount);
    if (!context.saving) SetCount(std::clamp(newCount, 1, maximalCount));
    StoreFlags(context, "Mute", &RBand::isMuted);
    StoreFlags(context, "Bypass", &RBand::isBypassed);
    for (int32_t limit = 0; limit < count - 1; ++limit)
        StoreValue(context, "Limit" + RString::FromInteger(limit), GetLimit(limit));
    for (int32_t band = 0; band < count; ++band) {
        const RString number = RString::FromInteger(band);
        StoreValue(context, "Gain" + number, (*this)[band].gain);
        StoreValue(context, "Pan" + number, (*this)[band].panorama);
    }
    StoreEffects(context);
}

// Old settings have a subitem with a value in place of each attribute.
void RBands::StoreFlags(const RStoreContext& context, const RString& word, RAtomicValue<bool> RBand::*flag) {
    for (int32_t band = 0; band < maximalCount; ++band) {
        const RString name = word + RString::FromInteger(band);
        RAtomicValue<bool>& isOn = (*this)[band].*flag;
        const RXMLItem* const old = context.saving ? nullptr : context.item->FindSubItem(name);
        if (context.saving)
            context.Store(name, isOn);
        else if (old)
            isOn = old->GetRequiredAttribute("value").ToInteger() != 0;
        else
            isOn = context.item->GetAttribute(name).ToInteger() != 0;
    }
}

void RBands::StoreEffects(const RStoreContext& context) {
    if (!context.saving && !context.item->FindSubItem("band0")) {
        // Versions with only one band stored its settings in the document itself.
        SetCount(1);
        bands[0].effect->LoadParameters(*context.item);
        return;
    }
    for (int32_t band = 0; band < count; ++band) {
        RXMLItem& settings = *context.item->GetOrCreateSubItem("band" + RString::FromInteger(band));
        if (context.saving) {
            settings.Clear();
            (*this)[band].effect->SaveParameters(settings);
        } else {
            (*this)[band].effect->LoadParameters(settings);
        }
    }
}
