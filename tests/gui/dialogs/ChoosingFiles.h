#pragma once

#include "gui/controls/edits/REdit.h"
#include "gui/dialogs/RFileSelector.h"
#include "platform/RSystemThread.h"
#include "streams/RFile.h"

// Adds a user who answers file dialogs to another fixture.
template <class Test>
class ChoosingFiles : public Test {
protected:
    // Chooses a file in the file dialog that opens next.
    void ChooseFile(const RString& file) {
        this->user.Later([this, file] {
            this->user.Settle();  // until the dialog shows the folder of the last time
            RWindow& dialog = *RWindow::GetAll().back();
            auto& path = static_cast<REdit&>(*Test::Find(dialog, "path"));
            path.SetText(RFile::GetDirectory(file));
            path.SetFocus();
            this->user.Key(RKey::Enter);
            auto* const name = static_cast<REdit*>(Test::Find(dialog, "filename"));
            // Waits until the dialog shows the folder, because the disk may be busy.
            const auto& selector = static_cast<const RFileSelector&>(*Test::Find(dialog, "fileselector"));
            const auto isShown = [&] {
                return selector.folders.GetSelectedPath() == RFile::GetDirectory(file) &&
                       !selector.folders.IsSearching() && (name || selector.files.GetSelectedFile());
            };
            for (int32_t waited = 0; !isShown() && waited < 20000; ++waited) {
                this->user.Settle();
                RSleep(1);
            }
            if (name) name->SetText(RFile::GetFileTitle(file));
            this->Click(*Test::Find(dialog, "ok"));
        });
    }
};
