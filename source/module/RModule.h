#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string_view>

#include "foundation/RObject.h"
#include "foundation/RTaggedValue.h"
#include "foundation/texts/RString.h"
#include "platform/RComApartment.h"
#include "streams/resources/RResourceTable.h"

class RWindows;

// The library as a whole: what all plug-ins of a process share. There is one while there are plug-ins;
// whoever needs it holds an RModuleUse.
class RModule : public RObject {
public:
    // `package` holds the resources that the library carries. When it is empty, the file of the library's
    // name beside it is looked for: "Varnelle.rrf".
    RModule(std::string_view package, const RString& libraryPath);
    ~RModule() override;

    const RString& GetPath() const noexcept { return path; }  // of the library's file

    // Pictures, mostly. Each has one place to read at, so they are for the thread of the windows.
    RResourceTable& GetResources() noexcept { return resources; }

    // The toolkit's part that all windows share. The first editor makes it and leaves it here, to go before
    // all else; or another library lends us its own.
    std::shared_ptr<RWindows> windows;

    // Folders of the user's, made when they are missing. They throw when the system knows no place for them.
    static RString GetDataPath(const RString& name);
    static RString GetModuleDataPath();  // for this product
    static RString GetGlobalDataPath();  // for all products of the maker

    // A longer text for the user, with mark-up: "<name>.txt" of source/module/help, unless the folder
    // "DocEffects" in GetGlobalDataPath has one of that name. In UTF-8; empty when there is none.
    static RString LoadDocumentation(const RString& name);

    // What other libraries of the maker may ask for; -1 when there is no such service. Virtual, so that they
    // run this library's code.
    virtual int64_t CallService(const RString& service, RTaggedValueBlock& arguments);

private:
    void LoadResources(std::string_view package);

    std::unique_ptr<RComApartment> components = std::make_unique<RComApartment>();
    RString path;
    RResourceTable resources;
};

// Texts that the documentation generator copies into its pages, when a developer has put them there.
inline constexpr std::array RDocumentationFiles{"C:/GENDOC_LFO.txt", "C:/GENDOC_MULTIPARAM.txt",
                                                "C:/GENDOC_MIDI.txt"};
