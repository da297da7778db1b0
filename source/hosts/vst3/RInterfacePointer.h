#pragma once

#include <utility>

#include "hosts/vst3/Vst3Protocol.h"

namespace Vst3 {

// A smart pointer that holds a reference to a VST 3 object.
template <class Interface>
class RInterfacePointer {
public:
    RInterfacePointer() = default;
    explicit RInterfacePointer(Interface* object) : pointer(object) {
        if (pointer) pointer->addRef();
    }
    RInterfacePointer(const RInterfacePointer& other) : RInterfacePointer(other.pointer) {}
    RInterfacePointer& operator=(RInterfacePointer other) noexcept {
        std::swap(pointer, other.pointer);
        return *this;
    }
    ~RInterfacePointer() {
        if (pointer) pointer->release();
    }

    // Returns this interface of an object, or null if there is no object or it doesn't have the interface.
    static RInterfacePointer Query(FUnknown* object) {
        RInterfacePointer found;
        void* result = nullptr;
        if (object && object->queryInterface(&Interface::id, &result) == kResultOk)
            found.pointer = static_cast<Interface*>(result);
        return found;
    }

    explicit operator bool() const noexcept { return pointer; }
    Interface* operator->() const noexcept { return pointer; }
    Interface* Get() const noexcept { return pointer; }

private:
    Interface* pointer = nullptr;
};

}  // namespace Vst3
