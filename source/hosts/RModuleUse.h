#pragma once

// Keeps the module object of the process alive. It is made for the first user and goes with the last one,
// whatever the format of their hosts.
class RModuleUse {
public:
    RModuleUse();
    ~RModuleUse();
    RModuleUse(const RModuleUse&) = delete;
    RModuleUse& operator=(const RModuleUse&) = delete;
};
