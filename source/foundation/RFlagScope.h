#pragma once

// Sets a flag for the duration of a scope, for example to prevent recursive calls:
//   if (isUpdating) return;
//   const RFlagScope updating(isUpdating);
class [[nodiscard]] RFlagScope {
public:
    explicit RFlagScope(bool& scopeFlag) noexcept : flag(scopeFlag) { flag = true; }
    ~RFlagScope() { flag = false; }
    RFlagScope(const RFlagScope&) = delete;
    RFlagScope& operator=(const RFlagScope&) = delete;

private:
    bool& flag;
};
