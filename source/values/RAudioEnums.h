#pragma once

#include <cstdint>

#include "values/REnumNames.h"

// The choices of the audio side, under the names that settings and presets hold.

// How a modulation moves its parameter: about the set value, over the whole range, only upward or downward,
// or between the set value and a second one.
enum class RRangeMode : int32_t { UpAndDown, FullRange, UpOnly, DownOnly, Interval };
template <>
inline constexpr REnumTable<RRangeMode::Interval> REnumNames<RRangeMode>{
    {"Up and down", "Full range", "Up only", "Down only", "Interval"}};

// Where the signal of a modulator comes from. Files call the follower "Envelope", and the envelope "MIDI
// Envelope".
enum class RLFOMode : int32_t { Normal, Follower, Envelope, Random, Pitch };
template <>
inline constexpr REnumTable<RLFOMode::Pitch> REnumNames<RLFOMode>{
    {"Normal", "Envelope", "MIDI Envelope", "Random", "Pitch"}};

enum class RLFOFollowerMode : int32_t { Linear, Squared, Logarithmic, Direct };
template <>
inline constexpr REnumTable<RLFOFollowerMode::Direct> REnumNames<RLFOFollowerMode>{
    {"Linear", "Squared", "Logarithmic", "Direct"}};

enum class RLFOEnvelopeMode : int32_t { MIDI, Audio };
template <>
inline constexpr REnumTable<RLFOEnvelopeMode::Audio> REnumNames<RLFOEnvelopeMode>{{"MIDI", "Audio"}};

enum class RMultiParameterMode : int32_t { Normal, Switch, Trigger, Banks };
template <>
inline constexpr REnumTable<RMultiParameterMode::Banks> REnumNames<RMultiParameterMode>{
    {"Normal", "Switch", "Trigger", "Banks"}};

enum class RMultiParameterValueMode : int32_t { Percents, ByFirstParameter };
template <>
inline constexpr REnumTable<RMultiParameterValueMode::ByFirstParameter> REnumNames<RMultiParameterValueMode>{
    {"Percents", "By first parameter"}};

enum class RNoteControllerMode : int32_t {
    Linear,
    Logarithmic,
    OnOff,
    OnOffAllOctaves,
    Switch,
    SwitchAllOctaves
};
template <>
inline constexpr REnumTable<RNoteControllerMode::SwitchAllOctaves> REnumNames<RNoteControllerMode>{
    {"Linear", "Logarithmic", "On/Off", "On/Off (all octaves)", "Switch", "Switch (all octaves)"}};

// Both all-pass types are stored under one name, which is read as AllPass.
enum class RFilterType : int32_t {
    Peak,
    LowShelf,
    HighShelf,
    LowPass,
    HighPass,
    LowPass6,
    HighPass6,
    BandPass,
    Notch,
    AllPass,
    AllPass6
};
template <>
inline constexpr REnumTable<RFilterType::AllPass6> REnumNames<RFilterType>{
    {"Peak", "LowShelf", "HighShelf", "LowPass", "HighPass", "LowPass6", "HighPass6", "BandPass", "Notch",
     "AllPass", "AllPass"}};

// The slope in dB per octave.
enum class RLowPassType : int32_t { LP6, LP12, LP24, LP36, LP48, LP60, LP72, LP84, LP96, LP108, LP120 };
template <>
inline constexpr REnumTable<RLowPassType::LP120> REnumNames<RLowPassType>{
    {"LP 6", "LP 12", "LP 24", "LP 36", "LP 48", "LP 60", "LP 72", "LP 84", "LP 96", "LP 108", "LP 120"}};

enum class RHighPassType : int32_t { HP6, HP12, HP24, HP36, HP48, HP60, HP72, HP84, HP96, HP108, HP120 };
template <>
inline constexpr REnumTable<RHighPassType::HP120> REnumNames<RHighPassType>{
    {"HP 6", "HP 12", "HP 24", "HP 36", "HP 48", "HP 60", "HP 72", "HP 84", "HP 96", "HP 108", "HP 120"}};

enum class RCrossoverGeneralizedType : int32_t { Slope12, Slope24, Slope48, Slope72, Slope96, Slope120 };
template <>
inline constexpr REnumTable<RCrossoverGeneralizedType::Slope120> REnumNames<RCrossoverGeneralizedType>{
    {"12dB/oct", "24dB/oct", "48dB/oct", "72dB/oct", "96dB/oct", "120dB/oct"}};

// How fast a follower attacks or releases.
enum class RAttackReleaseMode : int32_t {
    Slowest,
    Slow,
    Medium,
    Fast,
    Fastest,
    Extreme,
    Custom,
    CustomLogarithmic
};
template <>
inline constexpr REnumTable<RAttackReleaseMode::CustomLogarithmic> REnumNames<RAttackReleaseMode>{
    {"Slowest", "Slow", "Medium", "Fast", "Fastest", "Extreme", "Custom", "Custom (logarithmic)"}, 3};

enum class RReleaseTimeMode : int32_t { Manual, Automatic, AutomaticFast, Linear1, Linear2, Opto };
template <>
inline constexpr REnumTable<RReleaseTimeMode::Opto> REnumNames<RReleaseTimeMode>{
    {"Manual", "Automatic", "Automatic fast", "Linear 1", "Linear 2", "Opto"}};

enum class RSignalGeneratorMode : int32_t { Normal, Harmonics };
template <>
inline constexpr REnumTable<RSignalGeneratorMode::Harmonics> REnumNames<RSignalGeneratorMode>{
    {"Normal", "Harmonics"}};

enum class REnvelopeCurveType : int32_t {
    Mode1,
    Mode2,
    Mode3,
    Free1,
    Double1,
    Smooth1,
    Smooth2,
    Stairs,
    Pulses,
    Saw,
    Triangles,
    Sines
};
template <>
inline constexpr REnumTable<REnvelopeCurveType::Sines> REnumNames<REnvelopeCurveType>{
    {"Mode 1", "Mode 2", "Mode 3", "Free 1", "Double 1", "Smooth 1", "Smooth 2", "Stairs", "Pulses", "Saw",
     "Triangles", "Sines"}};

enum class REnvelopeSmoothingType : int32_t { Mode1, Mode2 };
template <>
inline constexpr REnumTable<REnvelopeSmoothingType::Mode2> REnumNames<REnvelopeSmoothingType>{
    {"Mode 1", "Mode 2"}};

// The shapes between which a signal generator glides. Hosts automate the way from the first to the last: with
// one more, all of them would stand elsewhere in old songs.
enum class RSignalGeneratorShape : int32_t {
    Exponential,
    Triangle,
    SinePower8,
    SinePower4,
    SineSquare,
    Sine,
    Harmonics,
    MoreHarmonics,
    Disharmonics,
    SineSquareRoot,
    SineFourthRoot,
    Rectangle,
    Saw,
    FullSaw,
    Noise,
    Mess
};
template <>
inline constexpr REnumTable<RSignalGeneratorShape::Mess> REnumNames<RSignalGeneratorShape>{
    {"Exponencial", "Triangle", "Sine power 8", "Sine power 4", "Sine square", "Sine", "Harmonics",
     "More harmonics", "Disharmonics", "Sine square root", "Sine 4-root", "Rectangle", "Saw", "Full saw",
     "Noise", "Mess"}};
