#pragma once

#include <functional>
#include <vector>

#include "plugin/RAudioPluginEditor.h"

// The editor of every plug-in in these tests. It records the calls of its host.
class StandInEditor final : public RAudioPlugin::REditor {
public:
    explicit StandInEditor(RAudioPlugin& owner) : plugin(owner) {
        present = this;
        ++madeCount;
    }
    ~StandInEditor() override {
        if (window) Close();
        present = nullptr;
    }

    // Called by tests as if the editor itself wanted another size.
    bool ChangeSize(Size newSize) {
        size = newSize;
        return plugin.ChangeEditorSize(size.width, size.height);
    }

    Size GetSize() const override { return size; }
    Size GetMinimalSize() const override { return {200, 100}; }
    void Open(void* hostWindow) override { window = hostWindow; }
    void Close() override { window = nullptr; }
    void SetSize(Size newSize) override {
        size = newSize;
        ++resizings;
        if (onResize) onResize();
    }
    bool ResizeHostWindows(Size) override {
        ++resizedHosts;
        return true;
    }
    bool HandleKey(const Key& key) override {
        keys.push_back(key);
        return isTyping;
    }
    void Idle() override { ++idleCalls; }

    static inline StandInEditor* present = nullptr;
    static inline int32_t madeCount = 0;

    RAudioPlugin& plugin;
    void* window = nullptr;
    Size size{400, 300};
    int32_t resizings = 0;
    int32_t resizedHosts = 0;
    int32_t idleCalls = 0;
    std::function<void()> onResize;
    std::vector<Key> keys;
    bool isTyping = false;
};
