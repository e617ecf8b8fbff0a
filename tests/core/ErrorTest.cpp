/*
 * Checks the three ways in which the library deals with failure: throwing an Error with fixed text
 * and numbers, reporting a failed check and going on, and stopping exceptions at a guarded border.
 * The fixture collects the reported lines, so a test can also see that nothing more was reported
 * than it expects.
 */
#include "platform/core/qelcore/Error.h"

#include <gmock/gmock.h>

#include <stdexcept>
#include <vector>

using namespace qelcore;
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {
struct Node {
    virtual ~Node() = default;
};
struct Button : Node {};
struct PictureButton : Button {};

struct ErrorTest : testing::Test {
    ErrorTest() {
        debug::SetErrorReport([this](UTF8String const& line) { reports.push_back(line); });
    }
    // The receiver holds a pointer to this fixture, so it must be gone before the fixture is; a
    // later report would otherwise write into a destroyed vector.
    ~ErrorTest() override { debug::SetErrorReport({}); }
    std::vector<UTF8String> reports;
};

TEST_F(ErrorTest, VerifiedCastGivesTheObjectOrThrows) {
    PictureButton picture;
    Node plain;
    Node const* const node = &picture;
    Button const* const button = utility::NonOptionalDynamicCast<Button const>(node);
    EXPECT_EQ(button, &picture);
    // A null pointer fails in the same way as an object of another type, so a caller never gets
    // null back.
    for (Node* wrong : {&plain, static_cast<Node*>(nullptr)}) {
        try {
            utility::NonOptionalDynamicCast<Button>(wrong);
            FAIL() << "no error";
        } catch (config::Error const& error) {
            EXPECT_STREQ(error.what(), "Invalid type conversion.");
            EXPECT_EQ(error.Level(), config::ErrorLevel::kConversion);
            EXPECT_EQ(error.Group(), 105u);
            EXPECT_EQ(error.Code(), 21);
        }
    }
}

TEST_F(ErrorTest, AContractFailureNamesConditionAndPlace) {
    auto const text = AllOf(HasSubstr("An input contract violation has occurred!"), HasSubstr("batchGrp!=NULL"),
                            HasSubstr("ErrorTest.cpp"));
    Node* const group = nullptr;
    try {
        // Require throws and reports nothing, while Check below returns false and reports. The
        // single line in reports at the end stands for the failed Check alone.
        config::Require(group, "batchGrp!=NULL");
        FAIL() << "no error";
    } catch (config::Error const& error) {
        EXPECT_THAT(error.what(), text);
        EXPECT_EQ(error.Code(), 25);
    }
    EXPECT_TRUE(config::Check(this, "this"));
    EXPECT_FALSE(config::Check(group, "batchGrp!=NULL"));
    EXPECT_THAT(reports, ElementsAre(text));
}

TEST_F(ErrorTest, NothingPassesAGuardedBorder) {
    EXPECT_TRUE(debug::RunGuarded("quiet", [] {}));
    EXPECT_FALSE(debug::RunGuarded("timer", [] { throw std::runtime_error("disk full"); }));
    // What is thrown need not derive from std::exception; without a text to show, the report says
    // "unknown exception".
    EXPECT_FALSE(debug::RunGuarded("drag", [] { throw 1; }));
    EXPECT_THAT(reports, ElementsAre("timer: disk full", "drag: unknown exception"));

    // The report itself may fail while it handles an exception. That second exception must stop at
    // the border as well, and the answer is still false.
    debug::SetErrorReport([](UTF8String const&) { throw std::runtime_error("log is gone"); });
    EXPECT_FALSE(debug::RunGuarded("timer", [] { throw std::runtime_error("disk full"); }));
}
}  // namespace
