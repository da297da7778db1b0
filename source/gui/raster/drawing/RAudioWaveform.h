#pragma once

#include <vector>

#include "gui/raster/RBitmap.h"

// How a sample is converted to the value that is shown. In decibels, 0 dB is shown as 1, and -90 or -120 dB
// as 0.
enum class RWaveformValue : int32_t { Linear, Abs, Square, DB90, DB120 };

// Describes the picture of a sound. Time runs to the right, or upwards if the picture is vertical.
struct RAudioWaveform {
    std::vector<const float*> channels;
    int32_t firstFrame = 0;
    int32_t lastFrame = 0;  // inclusive
    bool isVertical = false;
    RWaveformValue value = RWaveformValue::Linear;
    float topValue = 1.0f;  // at the top, or on the left in a vertical picture; bottomValue is opposite
    float bottomValue = -1.0f;
    // The first colour is for the first, third ... channel, the second for the others. One channel is black.
    RColor colors[2];
};

// Draws the picture into a bitmap, which must be transparent white. If there are more samples than pixels,
// the colours tint the bitmap, so that overlapping channels remain visible. Otherwise, later channels cover
// earlier ones.
void RRenderAudioWaveform(const RAudioWaveform& waveform, RBitmap& bitmap);
