#pragma once

class RCustomEditor;
class RAudioEffectPluginToAudioPluginAdapter;

// The editor's title: the product's name, and buttons for what one does with the whole plug-in.
void RFillHeader(RCustomEditor& editor, RAudioEffectPluginToAudioPluginAdapter& plugin);
