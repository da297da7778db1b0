#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "adapter/RGainGlide.h"
#include "dsp/crossovers/RCrossover.h"
#include "plugin/effects/RAudioEffectPlugin.h"
#include "plugin/effects/RAudioEffectPluginHost.h"
#include "plugin/processing/RChannelLayout.h"
#include "plugin/processing/RSoundJoint.h"
#include "values/RStoreContext.h"

using RChannelPointers = std::array<float*, RChannelLayout::groupStride>;

// One band as the user sets it, with its own instance of the effect.
struct RBand {
    RPluginParameter gain;  // in dB
    RPluginParameter panorama;
    bool isMuted = false;
    bool isBypassed = false;

    RAudioEffectPluginHost* host = nullptr;  // what an editor shows
    RAudioEffectPlugin* effect = nullptr;    // the same effect, for direct calls

    // For the mixer.
    struct Sound {
        bool IsSilent() const noexcept { return wet.IsAt(0) && dry.IsAt(0); }

        RDecibelGain ownGain;
        // How far the sound has followed the settings.
        RGainGlide gain;
        RGainGlide panorama;
        RGainGlide wet;
        RGainGlide dry;
        RGainGlide expanded;  // 1 while the band has the whole spectrum

        RChannelPointers input{};  // of the effect
        RChannelPointers output{};
        int32_t inputFrames = 0;   // of the last run; 0: it was silent
        int32_t playedFrames = 0;  // of the present one
        std::vector<RSoundJoint> joints;
        bool isInterrupted = false;  // the input that comes now does not belong to the one before
    } sound;
};

// The bands: up to six of them, from the lowest to the highest, and the frequencies where they meet. All six
// exist, and hosts see the parameters of all; the count says how many are in use.
//
// Whoever changes them while sound runs holds the plug-in's data lock, and afterwards lets the mixer follow.
// The echoes of a band go with it to its new place.
class RBands {
public:
    static constexpr int32_t maximalCount = RCrossover::maximalBandCount;
    static constexpr int32_t maximalLimitCount = maximalCount - 1;

    // The first band gets this effect, and the others get more of its kind. Throws when one can't be made.
    RBands(RAudioEffectPluginHost& firstEffect, RPluginFunction effectFunction, int32_t firstCount);
    RBands(const RBands&) = delete;
    RBands& operator=(const RBands&) = delete;

    int32_t Count() const noexcept { return count; }
    // Another one when bands have come to other places or begun anew, but not when settings are loaded.
    int32_t GetLayoutNumber() const noexcept { return layoutNumber; }
    RBand& operator[](int32_t band) noexcept { return bands[static_cast<size_t>(band)]; }
    const RBand& operator[](int32_t band) const noexcept { return bands[static_cast<size_t>(band)]; }
    // As log frequencies. Hosts and modulators may let them cross. Bands meet at them in the order of the
    // frequencies, so none gets lost.
    RPluginParameter& GetLimit(int32_t limit) noexcept { return limits[static_cast<size_t>(limit)]; }
    const RPluginParameter& GetLimit(int32_t limit) const noexcept {
        return limits[static_cast<size_t>(limit)];
    }
    // Their numbers. Those in use come first, from the lowest to the highest as they are set.
    std::array<int32_t, maximalLimitCount> GetLimitOrder() const noexcept;
    // Where the bands meet now, in Hz. There is one less than there are bands.
    std::array<double, maximalLimitCount> GetLimitFrequencies() const noexcept;

    // The user listens to one band, and it gets the whole spectrum. -1: none. What is muted stays so, and
    // counts again afterwards.
    int32_t GetExpanded() const noexcept { return expanded; }
    void SetExpanded(int32_t band) noexcept { expanded = band >= 0 && band < count ? band : -1; }
    bool IsHeard(int32_t band) const noexcept {
        return expanded < 0 ? !(*this)[band].isMuted : band == expanded;
    }
    bool IsSoloed(int32_t band) const noexcept;  // the only one that is heard
    // Whoever mutes or solos a band wants to hear the others again: both end the expansion.
    void SetMuted(int32_t band, bool isMuted) noexcept;
    void SetSoloed(int32_t band, bool isSoloed) noexcept;

    // The usual layout of so many bands, with all settings as they are in a new plug-in.
    void SetDefault(int32_t newCount);
    // Cuts a band in two. The new one, below or above, gets the usual settings; the other one keeps its own.
    void Insert(int32_t band, double logFrequency, bool isBelow);
    // The band above takes over its range; for the highest, the one below does.
    void Delete(int32_t band);
    void Reset(int32_t band);  // the settings of the effect
    // Behind both: those from this band and this limit on have come one place further or, when these are
    // gone, nearer.
    std::function<void(int32_t band, int32_t limit, bool areGone)> onMove;

    void SortLimits();  // gives them the order of their numbers again

    // The layout alone, for the clipboard. Loading throws, and changes nothing, when it makes no sense.
    void SaveLayout(RXMLItem& item) const;
    void LoadLayout(const RXMLItem& item);

    // All settings. Loading allows for those of the time when there was only one band.
    void Store(const RStoreContext& context);
    // Belongs to the song: who loads a preset hears all of it.
    void StoreExpanded(const RStoreContext& context);

    // Memory for the bands in use, and silence. The others get theirs when they are needed.
    void Prepare(int32_t newChannelCount, double newSampleRate);
    void ResetSound(bool keepsFrozen);

private:
    void SetCount(int32_t newCount);
    void PrepareEffect(int32_t band);
    void Swap(int32_t one, int32_t other);
    void StoreFlags(const RStoreContext& context, const RString& word, bool RBand::*flag);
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
