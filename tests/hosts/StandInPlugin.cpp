#include "StandInPlugin.h"

#include "plugin/RCreateAudioPlugin.h"

// What is behind the doors of this test program.
std::unique_ptr<RAudioPlugin> RCreateAudioPlugin() {
    return std::make_unique<StandInPlugin>();
}
