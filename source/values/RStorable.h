#pragma once

#include "foundation/RObject.h"
#include "foundation/RTaggedValue.h"
#include "foundation/texts/RString.h"

class RXMLItem;

// Something that is stored as one attribute, which has its name.
class RStorable : public RObject {
public:
    RStorable() = default;
    RStorable(const RStorable&) = delete;
    RStorable& operator=(const RStorable&) = delete;

    const RString& GetName() const noexcept { return name; }
    void SetName(const RString& newName) { name = newName; }

    virtual RString GetValueText() const { return {}; }
    virtual void SetValueText(const RString&) {}
    virtual bool SetDefault() { return false; }  // true when that was a change

    virtual void Save(RXMLItem& item) const;
    virtual void Load(const RXMLItem& item);  // without the attribute: the default

    RTaggedValue attachment;  // for the owner

private:
    RString name;
};
