/*
 * Checks two small value types: an id that is read from and written to text, and a string for
 * which equal texts compare equal whichever thread made them. Both are tried with odd input as
 * well as in bulk.
 */
#include <gtest/gtest.h>

#include <set>
#include <string>
#include <thread>
#include <vector>

#include "platform/core/qelcore/Guid.h"
#include "platform/core/qelcore/ImmutableString.h"

using qelcore::utility::Guid;
using qelcore::utility::ImmutableString;

namespace {
TEST(Guid, ReadsAndWritesItsText) {
    constexpr Guid id{"c44f3ca8-7B5B-4995-a51d-A8D0E0064C08"};
    EXPECT_EQ(id.AsString(), u"C44F3CA8-7B5B-4995-A51D-A8D0E0064C08");
    EXPECT_EQ(Guid::StringToGUID(id.AsString()), id);

    // Too short, too long, a dash in the wrong place, a letter that is no hex digit. The last one
    // has letters whose low bytes are "C", "4" and "4", and its 33 units take 36 bytes in UTF-8,
    // the length of a real id.
    for (auto const* slip :
         {u"", u"C44F3CA8", u"C44F3CA8-7B5B-4995-A51D-A8D0E0064C0", u"C44F3CA8-7B5B-4995-A51D-A8D0E0064C081",
          u"C44F3CA87-B5B-4995-A51D-A8D0E0064C08", u"G44F3CA8-7B5B-4995-A51D-A8D0E0064C08",
          u"\u0143\u0134\u01344F3CA8-7B5B-4995-A51D-A8D0E006"})
        EXPECT_EQ(Guid::StringToGUID(slip), Guid{});
}

TEST(Guid, NewIdsDiffer) {
    std::set<Guid> ids;
    for (int i = 0; i < 1000; ++i) ids.insert(Guid::CreateUnique());
    EXPECT_EQ(ids.size(), 1000u);
    EXPECT_FALSE(ids.contains(Guid{}));
}

TEST(ImmutableString, EqualTextsAreOneOnEveryThread) {
    std::vector<ImmutableString> found(8 * 500);
    {
        // These threads join at the end of the block, before the results are read. Each writes
        // only its own 500 places, so the vector needs no lock, while all of them make the same
        // 500 texts.
        std::vector<std::jthread> threads;
        for (int thread = 0; thread < 8; ++thread)
            threads.emplace_back([&found, thread] {
                for (int i = 0; i < 500; ++i) found[thread * 500 + i] = ImmutableString(std::to_string(i));
            });
    }
    for (int i = 0; i < 8 * 500; ++i) {
        // Place 1203 was filled by thread 2 and is compared with place 203 of thread 0.
        EXPECT_EQ(found[i], found[i % 500]);
        EXPECT_EQ(found[i].AsString(), std::to_string(i % 500));
    }
    EXPECT_EQ(ImmutableString(), ImmutableString(""));
    EXPECT_FALSE(ImmutableString("a") == ImmutableString("b"));
}
}  // namespace
