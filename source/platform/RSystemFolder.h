#pragma once

#include <cstdint>

// The system's standard folders. Those with "User" in their name belong to the current user.
enum class RSystemFolder : int32_t {
    Data,  // application data for all users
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
    Temp
};
