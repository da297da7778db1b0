#pragma once

#include "foundation/RObject.h"

struct HICON__;
struct RCursor;

// The Windows cursor for an RCursor.
class RWin32Cursor : public RObject {
public:
    explicit RWin32Cursor(const RCursor& cursor);  // throws if Windows refuses
    ~RWin32Cursor() override;

    void Show() const noexcept;
    static void ShowLast() noexcept;  // restores the cursor after the system or a host has changed it

private:
    HICON__* handle = nullptr;
};
