#include "dsp/RVectorIIRFilter.h"

#include "vector/core/Vectors.h"

namespace {

// One name for what the vector library calls apart for each kind of state.
RVecStatus Create(RIirStateFloatInDouble** out, const double* taps) {
    return RIirCreateBiquadFloatInDouble(out, taps, 1, nullptr);
}
RVecStatus Create(RIirStateDouble** out, const double* taps) {
    return RIirCreateBiquadDouble(out, taps, 1, nullptr);
}
RVecStatus SetTaps(const double* taps, RIirStateFloatInDouble* state) {
    return RIirSetTapsFloatInDouble(taps, state);
}
RVecStatus SetTaps(const double* taps, RIirStateDouble* state) {
    return RIirSetTapsDouble(taps, state);
}

}  // namespace

template <class State>
void RVectorIIRFilter::Memory<State>::SetBiquad(const RAudioFilters::Filter& design) {
    if (state && loaded == design) return;
    const double taps[] = {design.b0, design.b1, design.b2, 1, -design.negA1, -design.negA2};
    if (state) {
        SetTaps(taps, state.get());
    } else {
        State* created = nullptr;
        Create(&created, taps);
        state.reset(created);
    }
    loaded = design;
}

void RVectorIIRFilter::FilterBlock(const RAudioFilters::Filter& design, const float* src, float* dst,
                                   int32_t count) {
    floatMemory.SetBiquad(design);
    RIirFilterFloatInDouble(src, dst, count, floatMemory.state.get());
    RVecAddConstInPlaceFloat(RAudioFilters::DenormalGuard, dst, count);
}

void RVectorIIRFilter::FilterBlock(const RAudioFilters::Filter& design, const double* src, double* dst,
                                   int32_t count) {
    doubleMemory.SetBiquad(design);
    RIirFilterDouble(src, dst, count, doubleMemory.state.get());
}
