#include <gmock/gmock.h>

#include "platform/core/TestHelp.h"
#include "platform/encoding/TestHelp.h"
#include "tests/encoding/BatchHelp.h"
#include "tests/support/Clips.h"
#include "tests/support/TestFolders.h"

namespace {
using namespace batch;
using testing::ElementsAre;

TEST(Encode, ThreeOutputsOfOneSource) {
    support::TempFolder const folder;
    auto const group =
        AddFile(support::PlainClip(),
                {{folder / "a.mp4"}, {folder / "b.webm", SmallPreset("webm")}, {folder / "c.mp3", SmallPreset("mp3")}});
    ASSERT_TRUE(testhelp::RunQueue());
    for (unsigned index = 0; index < 3; ++index)
        EXPECT_EQ(group->GetItemAt(index)->GetStatus(), kStatus_Done)
            << ToUTF8(group->GetItemAt(index)->GetErrorText());
    EXPECT_THAT(Names(folder.Path()), ElementsAre("a.mp4", "b.webm", "c.mp3"));
    EXPECT_EQ(Describe(folder / "a.mp4"), "video,320,180,25/1 audio,1,0/0");
}
}  // namespace
