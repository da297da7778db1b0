#pragma once

// The root of the class tree: anything that is deleted through a pointer to a base.
class RObject {
public:
    virtual ~RObject() = default;

protected:
    RObject() = default;
    RObject(const RObject&) = default;
    RObject& operator=(const RObject&) = default;
};
