// The main program of all tests. GoogleTest's own calls an RException that a test throws just "unknown", so
// this one prints the exception's message.
#include <gtest/gtest.h>

#include <cstdio>
#include <exception>

#include "foundation/RException.h"

namespace {

class ExceptionTexts : public testing::EmptyTestEventListener {
    void OnTestPartResult(const testing::TestPartResult& result) override {
        const bool isOfException = result.file_name() == nullptr && std::current_exception();
        if (!isOfException) return;
        try {
            throw;
        } catch (const RException& exception) {
            std::printf("It says: %s\n", exception.GetMessageText().ConvertToUTF8().c_str());
        } catch (...) {
        }
    }
};

}  // namespace

int main(int argumentCount, char** arguments) {
    testing::InitGoogleTest(&argumentCount, arguments);
    testing::UnitTest::GetInstance()->listeners().Append(new ExceptionTexts);
    return RUN_ALL_TESTS();
}
