#include "dsp/envelopes/RADSR.h"

#include <gtest/gtest.h>

#include <cmath>
#include <string>
#include <utility>
#include <vector>

#include "AllocationCount.h"

namespace {

using Points = std::vector<std::pair<double, double>>;

Points GetPoints(const RADSR& adsr) {
    Points points;
    for (const REnvelopePoint& point : adsr.GetEnvelope().points)
        points.emplace_back(std::round(point.x * 1e6) / 1e6, point.y);
    return points;
}

double Play(RADSR& adsr, RADSR::PlayState& note, int samples) {
    double level = 0;
    for (int sample = 0; sample < samples; ++sample)
        level = adsr.Step(note, 1);
    return level;
}

std::string GetNames(const RXMLItem& item) {
    std::string names;
    for (const RAttribute& attribute : item.GetAttributes())
        names += attribute.name.ConvertToUTF8() + " ";
    for (const auto& subItem : item.GetSubItems())
        names += subItem->GetName().ConvertToUTF8() + " ";
    return names;
}

}  // namespace

TEST(RADSR, MakesItsCurveOfItsSettings) {
    RADSR adsr;
    adsr.ComputeEnvelope();
    EXPECT_EQ(GetPoints(adsr), (Points{{0, 0}, {441, 1}, {882, 0.5}, {3087, 0.5}, {5292, 0}}));

    adsr.delay = 0.1;
    adsr.hold = 0.1;
    adsr.sustain = 1;
    adsr.ComputeEnvelope();
    EXPECT_EQ(GetPoints(adsr), (Points{{0, 0}, {4410, 0}, {4851, 1}, {9261, 1}, {11907, 1}, {14112, 0}}));

    adsr.customShape = true;
    adsr.ComputeEnvelope();
    EXPECT_EQ(GetPoints(adsr), (Points{{0, 0}, {220.5, 1}, {441, 0.5}, {2646, 0.5}, {4851, 0}}));

    // A drawn release that begins lower than the attack ends is raised to the level there.
    adsr.envelopeRelease.points[0].y = 0.25;
    adsr.ComputeEnvelope();
    EXPECT_EQ(GetPoints(adsr), (Points{{0, 0}, {220.5, 1}, {441, 0.5}, {2646, 0.5}, {4851, 0}}));
}

TEST(RADSR, HoldsANoteUntilItIsReleased) {
    RADSR adsr;
    adsr.sampleRate = 1000;  // 10 samples of attack, 10 of decay, 50 of release
    adsr.ComputeEnvelope();
    RADSR::PlayState note;
    EXPECT_EQ(Play(adsr, note, 3), 0);

    adsr.Trigger(note);
    EXPECT_NEAR(Play(adsr, note, 6), 0.5, 1e-9);
    EXPECT_NEAR(Play(adsr, note, 5), 1, 1e-9);
    EXPECT_NEAR(Play(adsr, note, 5), 0.75, 1e-9);
    EXPECT_NEAR(Play(adsr, note, 100000), 0.5, 1e-9);
    adsr.Release(note);
    EXPECT_NEAR(Play(adsr, note, 27), 0.25, 1e-9);

    // A note that is triggered again rises from its present level.
    adsr.Trigger(note);
    EXPECT_NEAR(note.position, 2.4, 1e-4);
    Play(adsr, note, 3);
    adsr.Trigger(note);  // still in the attack, so the note just goes on
    EXPECT_NEAR(note.position, 5.4, 1e-4);

    // A note that is released early still reaches the sustain level, and leaves it at once or after the delay
    // of the release.
    adsr.Release(note);
    EXPECT_NEAR(Play(adsr, note, 17 + 26), 0.25, 0.02);
    EXPECT_EQ(Play(adsr, note, 100), 0);
    adsr.Trigger(note, 4);
    EXPECT_EQ(note.position, 4);
    adsr.Release(note, 30);
    EXPECT_NEAR(Play(adsr, note, 31), 0.5, 1e-9);
    EXPECT_NEAR(Play(adsr, note, 26), 0.25, 0.02);
}

TEST(RADSR, KeepsANoteInItsStageWhileTheTimesChange) {
    RADSR adsr;
    adsr.sampleRate = 1000;
    adsr.ComputeEnvelope();
    RADSR::PlayState rising, held, ended;
    adsr.Trigger(held);
    adsr.Trigger(ended);
    adsr.Release(ended);
    Play(adsr, held, 1000);
    Play(adsr, ended, 1000);
    adsr.Trigger(rising);
    Play(adsr, rising, 5);

    adsr.attack = adsr.release = 5;
    adsr.ComputeEnvelope();
    EXPECT_NEAR(adsr.Step(rising, 1), 0.5, 1e-9);
    EXPECT_NEAR(Play(adsr, held, 1000), 0.5, 1e-9);
    EXPECT_EQ(adsr.Step(ended, 1), 0);
}

TEST(RADSR, ANoteTriggeredAgainFindsItsLevelInACurvedAttack) {
    RADSR adsr;
    adsr.attackShape = 0.8;
    adsr.ComputeEnvelope();
    RADSR::PlayState note;
    adsr.Trigger(note);
    Play(adsr, note, 2000);
    adsr.Trigger(note);
    EXPECT_LT(note.position, 441);
    EXPECT_NEAR(adsr.Step(note, 1), 0.5, 1e-4);
}

// A host automates the attack from 0, where there is no room for the drawn points, to its longest time.
TEST(RADSR, TakesNoMemoryWhileItsTimesChange) {
    RADSR adsr;
    adsr.customShape = true;
    adsr.envelopeAttack.points.insert(adsr.envelopeAttack.points.begin() + 1, 50,
                                      adsr.envelopeAttack.points[1]);
    adsr.attack = 0;
    adsr.ComputeEnvelope();
    const size_t pointCount = adsr.GetEnvelope().points.size();
    const int64_t before = allocationCount;
    adsr.attack = 10;
    adsr.RequestUpdate();
    adsr.UpdateIfPending();
    EXPECT_EQ(allocationCount, before);
    EXPECT_GT(adsr.GetEnvelope().points.size(), pointCount);
}

TEST(RADSR, SavesAndLoadsItsTimesAndItsDrawnShape) {
    RADSR adsr;
    adsr.delay = 0.25;
    adsr.releaseShape = -0.5;
    RXMLItem item;
    adsr.Store(RStoreContext::Save(item));
    EXPECT_EQ(GetNames(item),
              "Attack AttackShape Decay DecayShape Delay Hold Release ReleaseShape Smoothing Sustain ");
    RADSR loaded;
    loaded.Store(RStoreContext::Load(item));
    EXPECT_EQ(loaded.delay, 0.25);
    EXPECT_EQ(loaded.releaseShape, -0.5);
    adsr.ComputeEnvelope();
    EXPECT_EQ(GetPoints(loaded), GetPoints(adsr));

    adsr.customShape = true;
    adsr.envelopeAttack.points[1].y = 0.75;
    RXMLItem custom;
    adsr.Store(RStoreContext::Save(custom));
    adsr.Store(RStoreContext::Save(custom));
    RADSR drawn;
    drawn.Store(RStoreContext::Load(custom));
    EXPECT_EQ(drawn.delay, 0.25) << "for when the user goes back to it";
    loaded.Store(RStoreContext::Load(custom));
    adsr.ComputeEnvelope();
    EXPECT_EQ(GetPoints(loaded), GetPoints(adsr));

    adsr.customShape = false;
    RXMLItem both;
    adsr.Store(RStoreContext::Save(both));
    loaded.Store(RStoreContext::Load(item));
    EXPECT_EQ(loaded.envelopeAttack, RADSR().envelopeAttack) << "nothing has been drawn there";
    loaded.Store(RStoreContext::Load(both));
    EXPECT_EQ(loaded.envelopeAttack, adsr.envelopeAttack) << "also kept while the times are in use";

    // Values far out of range are clamped.
    item.SetAttribute("Attack", "-7");
    item.SetAttribute("Hold", "1e200");
    item.SetAttribute("Smoothing", "-5");
    loaded.Store(RStoreContext::Load(item));
    EXPECT_EQ(loaded.attack, 0);
    EXPECT_EQ(loaded.hold, 10);
    EXPECT_EQ(loaded.smoothing, 0);
}
