#pragma once

// The window toolkit and the style that the user has chosen, for all editors of this process. The first
// editor makes them, and its thread is the one of the windows; they go with the last plug-in. Throws when the
// system refuses.
void RInitializeWindows();
