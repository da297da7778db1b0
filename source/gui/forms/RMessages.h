#pragma once

#include <functional>
#include <optional>

#include "gui/controls/RWindow.h"

// Messages and questions for the user. Texts are translated here. If a text contains a name or a number,
// translate and format it first:
//
//     RShowInformation(*this, RFormat(RTranslate("{0} presets have been added."), count));
//     if (RAsk(*this, "Are you sure you want to delete selected preset?")) Delete();
//
// All functions wait for the user's answer. During this time the host may delete the editor and the plug-in.
// Questions are then answered by "no", so the code after a "yes" can use the owner safely. After
// RShowInformation and RShowError, ask an RControlPointer whether the owner still exists before you use it.
// RConfirm throws if other settings have been loaded in the meantime (RStaleAnswerGuard).

void RShowInformation(RControl& owner, const RString& message);
void RShowError(RControl& owner, const RString& failure);
bool RAsk(RControl& owner, const RString& question, bool isYesDefault = true);
// Asks before settings are lost. Returns true without asking if the user has switched confirmations off, in
// such a question or in the settings. For files and presets use RAsk, because they would be gone for good.
bool RConfirm(RControl& owner, const RString& question);
// Asks for a name or a note. `text` is what the edit field contains at first; it is not translated. Returns
// nothing unless the user presses OK.
std::optional<RString> RAskText(RControl& owner, const RString& info, const RString& text = {});

// Runs an action, on any thread. If it fails, this returns the message for the user.
std::optional<RString> RFindFailure(const std::function<void()>& work);

// Runs an action of the user and then refreshes the window. If the action fails, the user sees the message,
// unless that is empty because nobody is left to read it. Rows and menus run all their actions in RTry;
// handlers of other events call it themselves:
//
//     list.onDoubleClick.Connect(this, [](Window& self) { RTry(self, [&] { self.Load(); }); });
void RTry(RControl& owner, const std::function<void()>& work);
