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

// The objects that all plug-ins in a process share. An RModule exists as long as there are plug-ins. Code
// that needs it must hold an RModuleReference.
class RModule : public RObject {
public:
    // `package` contains the resources that are linked into the library. If it is empty, they are loaded from
    // a file with the library's name in the same folder: "Varnelle.rrf".
    RModule(std::string_view package, const RString& libraryPath);
    ~RModule() override;

    const RString& GetPath() const noexcept { return path; }  // of the library's file

    // The resources are mostly images. Each has only one read position, so use them only on the GUI thread.
    RResourceTable& GetResources() noexcept { return resources; }

    // The part of the GUI toolkit that all windows share. The first editor creates it and stores it here, so
    // that it is destroyed before all other members. Another library may also lend us its own.
    std::shared_ptr<RWindows> windows;

    // Return folders for the user's data, and create missing ones. Throw if the system has no place for them.
    static RString GetDataPath(const RString& name);
    static RString GetModuleDataPath();  // for this product
    static RString GetGlobalDataPath();  // for all products of the maker

    // Returns a help text with mark-up, from "<name>.txt" in source/module/help. If the folder "DocEffects"
    // in GetGlobalDataPath contains a file of that name, its text is returned instead. The files are UTF-8.
    // Returns an empty text if there is none.
    static RString LoadDocumentation(const RString& name);

    // Called by other libraries of the maker. Returns -1 if there is no such service. Virtual, so that the
    // caller runs the code of this library.
    virtual int64_t CallService(const RString& service, RTaggedValueBlock& arguments);

private:
    void LoadResources(std::string_view package);

    std::unique_ptr<RComApartment> comApartment = std::make_unique<RComApartment>();
    RString path;
    RResourceTable resources;
};

// The documentation generator copies these files into its pages if a developer has created them.
inline constexpr std::array RDocumentationFiles{"C:/GENDOC_LFO.txt", "C:/GENDOC_MULTIPARAM.txt",
                                                "C:/GENDOC_MIDI.txt"};
