#pragma once

#include "foundation/RObject.h"

struct HICON__;
struct RCursor;

// A cursor as Windows shows it.
class RWin32Cursor : public RObject {
public:
    explicit RWin32Cursor(const RCursor& cursor);  // throws when Windows refuses
    ~RWin32Cursor() override;

    void Show() const noexcept;
    static void ShowLast() noexcept;  // again, where the system or a host has set its own

private:
    HICON__* handle = nullptr;
};
