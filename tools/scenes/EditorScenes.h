#pragma once

#include "gui/raster/Scenes.h"

// The plug-in's editor as it first opens, in each of its modes. The README shows the first one.
std::span<const Scene> GetEditorScenes();
