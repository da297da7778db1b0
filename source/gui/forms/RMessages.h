#pragma once

#include <functional>
#include <optional>

#include "gui/controls/RWindow.h"

// What a window says to its user, and asks him. Texts are translated on their way. One with a name or a
// number in it is put together first:
//
//     RTell(*this, RFormat(RTranslate("{0} presets have been added."), count));
//     if (RConfirm(*this, "Are you sure you want to delete selected preset?")) Delete();
//
// All wait until he has answered, and meanwhile the host may delete the editor and the plug-in. Then every
// question is answered by no, so what follows a yes is safe. Nothing of the owner may follow RTell unless an
// RControlPointer says that he still lives. When other settings have come meanwhile, RConfirm throws
// (RSubject).

void RTell(RControl& owner, const RString& message);
void RReport(RControl& owner, const RString& failure);
bool RAsk(RControl& owner, const RString& question, bool isYesDefault = true);
// Before settings are lost. Who has switched confirmations off, here or in the settings, is not asked. Files
// and presets would be gone for good: that is a matter for RAsk.
bool RConfirm(RControl& owner, const RString& question);
// For a name or a note, which begins with a text that is his own. Nothing unless he says OK.
std::optional<RString> RAskText(RControl& owner, const RString& info, const RString& text = {});

// Does what the user wants. When that throws, he reads why, unless there is no message: then nobody is there
// any more to read it. Afterwards the window shows what holds now. All rows and menus do their work in it;
// handlers of other events call it themselves:
//
//     list.onDoubleClick.Connect(this, [](Window& self) { RTry(self, [&] { self.Load(); }); });
void RTry(RControl& owner, const std::function<void()>& work);
