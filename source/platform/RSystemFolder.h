#pragma once

#include <cstdint>

// The folders that the system keeps for its programs and users; those with User are one user's own.
enum class RSystemFolder : int32_t {
    Data,  // of programs
    UserData,
    User,
    Documents,
    UserDocuments,
    ProgramFiles,
    Components,
    StartMenu,
    UserStartMenu,
    StartMenuPrograms,
    UserStartMenuPrograms,
    Desktop,
    UserDesktop,
    System,
    Fonts,
    UserDownloads,
    UserMusic,
    UserPictures,
    UserVideos,
    Temp
};
