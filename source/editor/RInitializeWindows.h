#pragma once

// Initializes the window toolkit and the user's style, which all editors of this process share. The thread of
// the first call becomes the GUI thread. Toolkit and style are deleted with the last plug-in. Throws if the
// system refuses.
void RInitializeWindows();
