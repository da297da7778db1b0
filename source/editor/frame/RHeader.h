#pragma once

class RCustomEditor;
class RAudioEffectPluginToAudioPluginAdapter;

// Fills the caption of the editor with the product's name and the buttons for the whole plug-in.
void RFillHeader(RCustomEditor& editor, RAudioEffectPluginToAudioPluginAdapter& plugin);
