#pragma once

#include <array>
#include <cstdint>

// What the parts of a plug-in share while they process a block.
struct RPluginProcessState {
    // Modulators that move together. The first one whose speed is new leads; the others follow its phase.
    struct SyncGroup {
        bool hasLeader = false;
        int32_t leader = 0;       // its number in the group
        int32_t memberCount = 0;  // of those that had their turn in this block
        double phase = 0;         // at the start of the block, from 0 to 1
        double nextPhase = 0;     // at its end
        double phaseStep = 0;     // for each frame
    };

    // Before the modulators of a block.
    void ResetSyncGroups() noexcept {
        for (SyncGroup& group : syncGroups) {
            if (group.memberCount < group.leader) group.hasLeader = false;
            group.phase = group.nextPhase;
            group.memberCount = 0;
        }
    }
    // After the meters have read them.
    void ResetGains() noexcept { gains.fill(1); }

    std::array<SyncGroup, 4> syncGroups;
    std::array<double, 8> gains{1, 1, 1, 1, 1, 1, 1, 1};  // by which an effect lowers each channel
};
