#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <memory>
#include <vector>

#include "adapter/RGainGlide.h"
#include "dsp/crossovers/RCrossover.h"
#include "plugin/effects/RAudioEffectPlugin.h"
#include "plugin/effects/RAudioEffectPluginHost.h"
#include "plugin/processing/RChannelLayout.h"
#include "plugin/processing/RDeclicker.h"
#include "values/RStoreContext.h"

using RChannelPointers = std::array<float*, RChannelLayout::groupStride>;

// One band as the user sets it, with its own instance of the effect.
struct RBand {
    RPluginParameter gain;  // in dB
    RPluginParameter panorama;
    RAtomicValue<bool> isMuted = false;
    RAtomicValue<bool> isBypassed = false;

    RAudioEffectPluginHost* host = nullptr;  // for editors
    RAudioEffectPlugin* effect = nullptr;    // the same effect, for direct calls

    // Used by the mixer.
    struct Sound {
        bool IsSilent() const noexcept { return wet.IsAt(0) && dry.IsAt(0); }

        RDecibelGain ownGain;
        // The current values of the sound, which glide towards the settings.
        RGainGlide gain;
        RGainGlide panorama;
        RGainGlide wet;
        RGainGlide dry;
        RGainGlide expanded;  // 1 while the band gets the whole spectrum

        RChannelPointers input{};  // of the effect
        RChannelPointers output{};
        int32_t inputFrames = 0;   // of the last run; 0: there was no sound
        int32_t playedFrames = 0;  // of the current run
        std::vector<RDeclicker> declickers;
        bool isInterrupted = false;  // the input doesn't continue the one before
    } sound;
};

// Up to six bands, from the lowest to the highest, and the frequencies where they meet. All six always exist,
// and hosts see the parameters of all; the count tells how many are in use.
//
// To change them while sound runs, hold the plug-in's data lock, and update the mixer afterwards.
class RBands {
public:
    static constexpr int32_t maximalCount = RCrossover::maximalBandCount;
    static constexpr int32_t maximalLimitCount = maximalCount - 1;

    // The first band gets this effect, and the others new instances of it. Throws if one can't be created.
    RBands(RAudioEffectPluginHost& firstEffect, RPluginFunction effectFunction, int32_t firstCount);
    RBands(const RBands&) = delete;
    RBands& operator=(const RBands&) = delete;

    int32_t Count() const noexcept { return count; }
    // Changes with Insert, Delete and SetDefault, but not when settings are loaded.
    int32_t GetLayoutNumber() const noexcept { return layoutNumber; }
    RBand& operator[](int32_t band) noexcept { return bands[static_cast<size_t>(band)]; }
    const RBand& operator[](int32_t band) const noexcept { return bands[static_cast<size_t>(band)]; }
    // As log frequencies. Hosts and modulators may make limits cross. A band between them then gets no sound.
    RPluginParameter& GetLimit(int32_t limit) noexcept { return limits[static_cast<size_t>(limit)]; }
    const RPluginParameter& GetLimit(int32_t limit) const noexcept {
        return limits[static_cast<size_t>(limit)];
    }
    // The frequencies where the bands meet now, in Hz. Only the first Count() - 1 are in use.
    std::array<double, maximalLimitCount> GetLimitFrequencies() const noexcept;
    void RaiseCrossedLimits();  // each to the one before it

    bool IsSoloed(int32_t band) const noexcept;  // the only band that isn't muted
    void SetSoloed(int32_t band, bool isSoloed) noexcept;
    // Solos a band and gives it the whole spectrum. -1: no band; then none is muted.
    void SetExpanded(int32_t band) noexcept;
    int32_t GetExpanded() const noexcept { return expanded; }

    // The default layout for this number of bands, with all settings as in a new plug-in.
    void SetDefault(int32_t newCount);
    // Splits a band in two. The new one, below or above, gets an effect with default settings and the same
    // gain and panorama. The other one keeps its settings. The settings of all bands above move up by one
    // band, but echoes stay in their effects.
    void Insert(int32_t band, double logFrequency, bool isBelow);
    // The band above takes over its range; for the highest band, the one below does.
    void Delete(int32_t band);
    void Reset(int32_t band);  // resets the effect's settings

    void SortLimits();  // so that their numbers follow the frequencies

    // Only the layout, for the clipboard. If it makes no sense, loading throws and changes nothing.
    void SaveLayout(RXMLItem& item) const;
    void LoadLayout(const RXMLItem& item);

    // The settings of the bands in use. Also loads those of versions with only one band.
    void Store(const RStoreContext& context);

    // Allocates memory for the bands in use, and clears their sound. Others get memory when they are needed.
    void Prepare(int32_t newChannelCount, double newSampleRate);
    void ResetSound(bool keepsFrozen);

private:
    void SetCount(int32_t newCount);
    void PrepareEffect(int32_t band);
    void CopySettings(int32_t from, int32_t to);
    void StoreFlags(const RStoreContext& context, const RString& word, RAtomicValue<bool> RBand::*flag);
    void StoreEffects(const RStoreContext& context);

    std::vector<std::unique_ptr<RAudioEffectPluginHost>> otherEffects;
    std::array<RBand, maximalCount> bands;
    std::array<RPluginParameter, maximalLimitCount> limits;
    std::atomic<int32_t> count = 1;
    std::atomic<int32_t> expanded = -1;
    std::atomic<int32_t> layoutNumber = 0;
    RXMLItem defaultSettings;  // of an effect

    int32_t channelCount = 0;
    double sampleRate = 0;
    int32_t preparedCount = 0;
};
