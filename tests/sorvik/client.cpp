#include "sorvik/public/include/source/Client.h"

#include <gtest/gtest.h>

#include <cstring>
#include <new>

#include "platform/graphics/QOB/Object.h"
#include "platform/graphics/RDX/Engine.h"
#include "sorvik/public/include/source/RDXGraphic.h"

using namespace QOB_T_MT;

namespace {
char const* sMissing = nullptr;

// The real registry, but for one method.
void* LookupWithout(char const* interfaceName, char const* method, char const* proc) {
    return std::strcmp(method, sMissing) ? QOBGetGetProcAddress()(interfaceName, method, proc) : nullptr;
}

CRDXPaint Black() {
    CRDXColorSpace const space(RDXColorSpaceFamily::kRGB, false, true, false, false, false);
    float const values[3] = {};
    return CRDXPaint(CRDXNewPaint::NewConstantServer(space, values), true);
}
}  // namespace

TEST(Client, JoinsOnlyACompleteRegistry) {
    EXPECT_FALSE(QOBClientInit(nullptr));
    QOBInitialize3(nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, 1);
    for (char const* missing : {"QOBIsMultiThreaded", "GetOffsetToPrimaryInstance", "GetCoreError", "NewStringAtom"}) {
        sMissing = missing;
        EXPECT_FALSE(QOBClientInit(&LookupWithout)) << missing;
        EXPECT_FALSE(QOBQueryProcAddress("QOBStringInterface", "AddRef", "QOBAddRefStringAtomProc")) << missing;
    }
    // By now there are errors to tell it with.
    sMissing = "GetBlockSize";
    try {
        QOBClientInit(&LookupWithout);
        FAIL();
    } catch (CQOBError const& error) {
        EXPECT_STREQ(error.what(), "Missing Interface");
    }
    EXPECT_TRUE(QOBClientInit(QOBGetGetProcAddress()));
    EXPECT_TRUE(QOBClientInit(nullptr));
}

TEST(Client, LooksNamesUpAgainWhenAnInterfaceHasGone) {
    EXPECT_FALSE(GetGlobalRDXPaintInterfaceProcs());
    EXPECT_FALSE(CRDXNewPaint::Init());
    EXPECT_FALSE(Black());

    QOBLookup const host = QOBHostInit(nullptr, nullptr, nullptr);
    EXPECT_THROW(GetGlobalRDXPaintInterfaceProcs(), CQOBError);
    RDXInitialize(host, 0, 0, 0);
    ASSERT_TRUE(GetGlobalRDXPaintInterfaceProcs());
    EXPECT_EQ(Black().GetType(), RDXPaintType::kConstant);

    Provide(Paint::GetType, [](RDXPaint*) { return RDXPaintType::kRadial; });
    EXPECT_EQ(Black().GetType(), RDXPaintType::kConstant);
    QOBUnregisterInterface("Some other");
    EXPECT_EQ(Black().GetType(), RDXPaintType::kRadial);

    RDXTerminate();
    EXPECT_THROW(Black(), CQOBError);
    RDXInitialize(host, 0, 0, 0);
    EXPECT_EQ(Black().GetType(), RDXPaintType::kConstant);
}

TEST(Client, ObjectsCanOutliveIt) {
    QOBLookup const host = QOBHostInit(nullptr, nullptr, nullptr);
    RDXInitialize(host, 0, 0, 0);
    {
        CRDXPaint const left = Black();
        EXPECT_EQ(left.GetType(), RDXPaintType::kConstant);
        CQOBStringAtom const text("text");
        QOBClientTerminate();
        EXPECT_FALSE(GetGlobalRDXPaintInterfaceProcs());
        EXPECT_EQ(ObjectCount(), 1);
    }
    EXPECT_EQ(ObjectCount(), 0);

    ASSERT_TRUE(QOBClientInit(host));
    // What was asked for in between left no hole.
    constexpr auto kLast = At("RDXPaintInterface", "CloneToNewCs") - FirstRow("RDXPaintInterface");
    EXPECT_TRUE(GetGlobalRDXPaintInterfaceProcs()[kLast]);
    QOBContainer* object = nullptr;
    {
        CRDXPaint const lost = Black();
        object = reinterpret_cast<QOBContainer*>(static_cast<RDXPaint*>(lost));
        RDXTerminate();
        std::uint64_t const count = QOBHostTerminate();
        QOBHostInit(nullptr, nullptr, nullptr);
        EXPECT_EQ(QOBHostTerminate(), count + 1);
    }
    EXPECT_EQ(ObjectCount(), 1);  // its registry has gone: nothing is called any more
    intrusive_ptr_release(object);
}

TEST(Client, ErrorsBecomeExceptions) {
    CQOBError const none;
    EXPECT_STREQ(none.what(), "Invalid CQOBError");
    EXPECT_TRUE(none.Matches("", 0));

    QOBHostInit(nullptr, nullptr, nullptr);
    EXPECT_THROW(QOBThrowError(Find(Error::GetCoreError)(kOutOfMemoryError)), std::bad_alloc);
    int disposed = 0;
    try {
        CQOBError::ThrowError("message", "component", 5, &disposed, [](void* data) { ++*static_cast<int*>(data); });
    } catch (CQOBError const& error) {
        CQOBError const copy = error;
        EXPECT_STREQ(copy.what(), "message");
        EXPECT_TRUE(copy.Matches("component", 5));
        EXPECT_FALSE(copy.Matches("component", 6));
    }
    EXPECT_EQ(disposed, 1);
}

TEST(Client, HandlesKeepOneReferenceEach) {
    RDXInitialize(QOBHostInit(nullptr, nullptr, nullptr), 0, 0, 0);
    EXPECT_FALSE(CRDXPaint(nullptr));
    EXPECT_THROW(QOBContainerBaseGeneric(nullptr), CQOBError);
    {
        CRDXGraphicGroup const group(CRDXNewGraphicGroup::NewPathGroup(nullptr, 8, nullptr), true);
        CRDXGraphic const leaf(CRDXNewGraphic::NewRDXGraphicLeaf(Black(), nullptr, CRDXPath(), nullptr), true);
        // Each kind of wrapper takes its own kind of graphic only.
        EXPECT_FALSE(CRDXGraphic(group));
        EXPECT_FALSE(CRDXGraphicGroup(leaf));
        EXPECT_THROW(Call(Dictionary::Set, reinterpret_cast<ZUVDictionary*>(static_cast<RDXGraphic*>(leaf)), nullptr,
                          nullptr, 0, 0),
                     CQOBError);  // a graphic is no dictionary
        group.AppendGraphic(leaf);
    }
    EXPECT_EQ(ObjectCount(), 0);
}

TEST(Client, Atoms) {
    QOBHostInit(nullptr, nullptr, nullptr);
    CQOBStringAtom const ab("ab");
    EXPECT_STREQ((ab + CQOBStringAtom("cd")).Text(), "abcd");
    EXPECT_THROW(ab + CQOBStringAtom(), CQOBError);
    EXPECT_STREQ(CQOBStringAtom::ToHex(reinterpret_cast<void*>(0x1234)).Text(), "0x0000000000001234");
}
