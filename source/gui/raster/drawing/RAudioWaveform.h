#pragma once

#include <vector>

#include "gui/raster/RBitmap.h"

// What is shown of each sample. Decibels reach from 0 for -90 or -120 dB to 1 for 0 dB.
enum class RWaveformValue : int32_t { Linear, Abs, Square, DB90, DB120 };

// The picture of a sound. Time runs to the right, or upwards in a vertical one.
struct RAudioWaveform {
    std::vector<const float*> channels;
    int32_t firstFrame = 0;
    int32_t lastFrame = 0;  // is shown, too
    bool isVertical = false;
    RWaveformValue value = RWaveformValue::Linear;
    float topValue = 1.0f;  // in a vertical picture this is the left side, and the other the right one
    float bottomValue = -1.0f;
    // The first, third ... channel, and those between them. A single channel is black.
    RColor colors[2];
};

// Wants a transparent white bitmap. The colours tint it, so that channels show through each other.
void RRenderAudioWaveform(const RAudioWaveform& waveform, RBitmap& bitmap);
