// Tests of the functions that the library exports for hosts.
#include <gtest/gtest.h>

#include <cstring>

#include "Vst2Host.h"
#include "Vst3Host.h"
#include "hosts/vst2/VSTPluginMain.h"
#include "hosts/vst3/RPluginFactory.h"
#include "module/RModuleReference.h"

namespace {

struct FactoryReference {
    ~FactoryReference() { factory.release(); }
    Vst3::IPluginFactory& factory = *GetPluginFactory();
};

TEST(EntryTests, Vst2HostsThatAnswerNothingGetNoPlugin) {
    const auto sayNothing = [](Vst2::AEffect*, int32_t, int32_t, intptr_t, void*, float) -> intptr_t {
        return 0;
    };
    EXPECT_EQ(VSTPluginMain(sayNothing), nullptr);
    EXPECT_EQ(VSTPluginMain(nullptr), nullptr);
    EXPECT_EQ(RGetModule(), nullptr);
}

TEST(EntryTests, Vst3FactoryOffersOneClass) {
    const FactoryReference first, second;
    EXPECT_EQ(&first.factory, &second.factory);
    EXPECT_EQ(first.factory.addRef(), 3u);
    EXPECT_EQ(first.factory.release(), 2u);
    ASSERT_EQ(first.factory.countClasses(), 1);

    Vst3::PFactoryInfo maker{};
    EXPECT_EQ(first.factory.getFactoryInfo(&maker), Vst3::kResultOk);
    EXPECT_STREQ(maker.vendor, "Talvore");
    EXPECT_EQ(std::strncmp(maker.email, "mailto:", 7), 0);

    void* found = nullptr;
    ASSERT_EQ(first.factory.queryInterface(&Vst3::IPluginFactory3::id, &found), Vst3::kResultOk);
    auto* const factory = static_cast<Vst3::IPluginFactory3*>(found);
    Vst3::PClassInfo info{};
    Vst3::PClassInfo2 info2{};
    Vst3::PClassInfoW infoW{};
    EXPECT_EQ(factory->getClassInfo(0, &info), Vst3::kResultOk);
    EXPECT_EQ(factory->getClassInfo2(0, &info2), Vst3::kResultOk);
    EXPECT_EQ(factory->getClassInfoUnicode(0, &infoW), Vst3::kResultOk);
    EXPECT_EQ(factory->getClassInfo(1, &info), Vst3::kInvalidArgument);
    factory->release();
    EXPECT_EQ(std::memcmp(&info.id, "vlaTroxekq38kq38", 16), 0);
    EXPECT_EQ(std::memcmp(&info, &info2, sizeof info), 0);
    EXPECT_STREQ(info2.category, "Audio Module Class");
    EXPECT_STREQ(info2.subCategories, "Fx|Delay");
    EXPECT_STREQ(info2.vendor, maker.vendor) << "some hosts ask the class alone";
    EXPECT_EQ(std::u16string(infoW.name), u"Varnelle");

    const Vst3::Identifier unknown{};
    EXPECT_EQ(first.factory.createInstance(&unknown, &Vst3::FUnknown::id, &found), Vst3::kNoInterface);
    EXPECT_EQ(found, nullptr);
}

// The module exists as long as any plug-in, whatever the format of its host is.
TEST(EntryTests, FormatsShareTheModule) {
    auto vst2 = std::make_unique<Vst2Host>(VSTPluginMain);
    RModule* const module = RGetModule();
    ASSERT_NE(module, nullptr);
    auto vst3 = std::make_unique<Vst3Host>(GetPluginFactory());
    vst2.reset();
    EXPECT_EQ(RGetModule(), module);
    vst2 = std::make_unique<Vst2Host>(VSTPluginMain);
    vst3.reset();
    EXPECT_EQ(RGetModule(), module);
    vst2.reset();
    EXPECT_EQ(RGetModule(), nullptr);
}

}  // namespace
