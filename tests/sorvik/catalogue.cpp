// Operations that nothing behind the registry answers: a function in its place shows what they ask for.

#include <gtest/gtest.h>

#include <stdexcept>
#include <string>

#include "platform/graphics/QOB/Object.h"
#include "platform/graphics/RDX/Engine.h"
#include "sorvik/public/include/source/ClientObjects.h"
#include "sorvik/public/include/source/CoreObjects.h"
#include "sorvik/public/include/source/RDXGraphic.h"

using namespace QOB_T_MT;

namespace {
// What the last call passed on. It is not reset in between, but each value expected below differs
// from the one before, so a call that does not arrive is noticed.
std::uint32_t sOptions = 0;

// Fails in two ways, with an error of the library and with a plain int, to show what callers get
// from each. The position starts at 9 so that going back to 0 can be seen.
struct Stream : QOBClientPositionableStream {
    std::size_t Read(void*, std::size_t) override { throw CQOBError("end", "file", 3); }
    void Write(void const*, std::size_t) override { throw 5; }
    void Seek(long offset, int) override { position = offset; }
    long Mark() override { return position; }
    ~Stream() override { ++deleted; }
    long position = 9;
    // Counts for all streams together, so the numbers expected in the test add up.
    static inline int deleted = 0;
};

class Catalogue : public testing::Test {
protected:
    // The graphics engine gets the host that is set up in the same line, and the destructor closes
    // them in reverse order. This happens anew for each test.
    Catalogue() { RDXInitialize(QOBHostInit(nullptr, nullptr, nullptr), 0, 0, 0); }
    ~Catalogue() override {
        RDXTerminate();
        QOBHostTerminate();
    }
};
}  // namespace

// The functions put in place make no objects, they only note the bits. The same flag can have
// another bit in another call, so each kind of call is checked by itself.
TEST_F(Catalogue, PacksOptionsIntoBits) {
    Provide(ColorSpace::NewBaseColorSpace,
            [](RDXColorSpace*&, RDXColorSpaceFamily, std::uint32_t options) { sOptions = options; });
    Provide(Proc<QOBError*(RDXColorSpace**, RDXColorSpaceFamily, RDXFunction*, RDXFunction*, std::uint32_t)>(
                "RDXNewColorSpaceInterface", "NewUcrBgColorSpace"),
            [](RDXColorSpace*&, auto, auto, auto, std::uint32_t options) { sOptions = options; });
    // NewBezierPath has no function of its own here: it ends up in this one.
    Provide(Path::NewPath,
            [](RDXPath*&, auto, auto, auto, auto, std::uint32_t options, auto...) { sOptions = options; });
    Provide(Proc<QOBError*(RDXPath**, QXTextList*, unsigned, SVKCoordMatrix const*, _t_RDXStrokeParameters const*,
                           std::uint32_t, ZUVLineCapType, RDXFunction*)>("RDXNewPathInterface", "NewTextPath"),
            [](RDXPath*&, auto, auto, auto, auto, std::uint32_t options, auto...) { sOptions = options; });

    auto const space = [](bool a, bool b, bool c, bool d, bool e) {
        CRDXNewColorSpace::NewBaseColorSpace(RDXColorSpaceFamily::kRGB, a, b, c, d, e);
        return sOptions;
    };
    // The five flags take the bits in their order, so the second alone gives 2 and all of them 1 +
    // 2 + 4 + 8 + 16 = 31.
    EXPECT_EQ(space(false, true, false, false, false), 2u);
    EXPECT_EQ(space(true, true, true, true, true), 31u);
    CRDXNewColorSpace::NewUcrBgColorSpace(RDXColorSpaceFamily::kRGB, {}, {}, true, false);
    // The first of these two flags has the third bit, not the first.
    EXPECT_EQ(sOptions, 4u);

    auto const path = [](bool a, bool b, bool c, bool d) {
        CRDXNewPath::NewBezierPath({}, a, nullptr, b, c, d, ZUVLineCapType::kDefault, {});
        return sOptions;
    };
    // Here the bits do not follow the order of the arguments: they are 1, 4, 8 and 2. The two
    // flags of a text path below have the same bits as the second and fourth here, 4 and 2.
    EXPECT_EQ(path(true, false, false, false), 1u);
    EXPECT_EQ(path(false, true, false, false), 4u);
    EXPECT_EQ(path(false, false, true, false), 8u);
    EXPECT_EQ(path(false, false, false, true), 2u);
    CRDXNewPath::NewTextPath({}, 0, nullptr, nullptr, true, false, ZUVLineCapType::kDefault, {});
    EXPECT_EQ(sOptions, 4u);
    CRDXNewPath::NewTextPath({}, 0, nullptr, nullptr, false, true, ZUVLineCapType::kDefault, {});
    EXPECT_EQ(sOptions, 2u);
}

// What comes back lent gets a reference of its own, what is handed over does not.
TEST_F(Catalogue, CountsReferencesAsTheProcsGiveThem) {
    // Static, so that the functions below can reach it without a capture.
    static RDXGraphic* sGraphic = nullptr;
    Provide(
        Proc<QOBError*(RDXGraphicIterator*, RDXGraphic**)>("RDXGraphicIteratorInterface", "CloneCurGraphic"),
        [](auto, RDXGraphic*& clone) { clone = New(Graphic::NewRDXGraphicLeaf, nullptr, nullptr, nullptr, nullptr); });
    // Lends the parent without adding a reference. The wrapper has to add one, or its release
    // would take away that of the group.
    Provide(Proc<QOBError*(RDXGraphic*, RDXGraphic**)>("RDXGraphicBaseInterface", "GetParentGraphic"),
            [](auto, RDXGraphic*& parent) { parent = sGraphic; });
    // The list stays a plain pointer here because it is null when the caller asks for a graphic.
    // The exception comes only after the content is set, and the caller must still get that
    // content.
    Provide(
        Proc<QOBError*(RDXPaint*, RDXDisplayList**, RDXGraphic**, SVKCoordMatrix*, SVKRealCoordRect*, _t_SVKFloatPoint*,
                       unsigned*, RDXPaint**, unsigned*, RDXColorSpace**, float const**, RDXFunction**)>(
            "RDXPaintInterface", "GetPatternParameters2"),
        [](auto, RDXDisplayList** list, RDXGraphic*& content, auto...) {
            if (!list) content = sGraphic;
            throw std::runtime_error("counts for nothing");
        });
    {
        // Takes over the reference that the call returned. All wrappers live inside these braces,
        // so that they are gone before the objects are counted.
        CRDXGraphicGroup const group(CRDXNewGraphicGroup::NewPathGroup(nullptr, 8, nullptr), true);
        sGraphic = group;
        EXPECT_TRUE(CRDXGraphicIterator(group).CloneCurGraphic());
        EXPECT_EQ(group.GetParentGraphic(), sGraphic);
        CRDXGraphicGroup content;
        CRDXFunction function;
        CRDXPaint().GetPatternParameters(content, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr,
                                         nullptr, &function);
        EXPECT_EQ(content, sGraphic);
        EXPECT_FALSE(function);
    }
    // A reference too many would leave an object behind, and the count above zero.
    EXPECT_EQ(ObjectCount(), 0);
}

TEST_F(Catalogue, CarriesCallsToObjectsOfTheProgram) {
    using Object = QOBClientPositionableStream*;
    // Filled by the function below with what the wrapper passes to the registry, so that the test
    // can call it as the library would.
    static struct {
        QOBError* (*read)(Object, std::size_t*, void*, std::size_t);
        QOBError* (*write)(Object, void const*, std::size_t);
        QOBError* (*rewind)(Object);
        QOBError* (*mark)(Object, long*);
        QOBError* (*remove)(Object);
    } sProcs;
    Provide(Proc<QOBError*(QOBContainer**, void*, void*, void*, void*, void*, void*, void*, void*, void*)>(
                "QOBStreamFactoryInterface", "NewClientPositionableStream"),
            [](QOBContainer*& made, auto, void* read, void* write, auto, void* rewind, auto, void* mark, auto,
               void* remove) {
                // The procs arrive as void pointers, so the compiler cannot check these types:
                // each must match the place it is taken from. The places between them are not
                // needed here.
                sProcs = {
                    reinterpret_cast<decltype(sProcs.read)>(read), reinterpret_cast<decltype(sProcs.write)>(write),
                    reinterpret_cast<decltype(sProcs.rewind)>(rewind), reinterpret_cast<decltype(sProcs.mark)>(mark),
                    reinterpret_cast<decltype(sProcs.remove)>(remove)};
                made = new QOBContainer;
            });
    auto* const stream = new Stream;
    Handle const object(CQOBStreamFactory::NewClientPositionableStream(stream), true);
    ASSERT_TRUE(object);

    // Not 0, so that the check below shows that a failed read sets it.
    std::size_t count = 7;
    CQOBError const end(sProcs.read(stream, &count, nullptr, 1));
    // No exception may leave the proc: the one from Read comes back as an error with the same
    // component and code.
    EXPECT_TRUE(end.Matches("file", 3));
    EXPECT_EQ(count, 0u);
    // The int thrown by Write says nothing about itself, so it becomes the generic error.
    EXPECT_TRUE(CQOBError(sProcs.write(stream, nullptr, 0)).Matches(kCoreComponent, kGenericError));
    EXPECT_FALSE(sProcs.rewind(stream));
    long position = 1;
    EXPECT_FALSE(sProcs.mark(stream, &position));
    // Starts from 1 and the stream from 9, so 0 proves both that rewind reached the stream and
    // that mark wrote its answer.
    EXPECT_EQ(position, 0);
    // Deletes the stream, which until then belongs to the container. The test must not delete it.
    sProcs.remove(stream);
    EXPECT_EQ(Stream::deleted, 1);

    // Without a registry nobody takes the object.
    QOBClientTerminate();
    // The caller has given the stream away even if the call fails, so it must be deleted here as
    // well, which makes two.
    EXPECT_FALSE(CQOBStreamFactory::NewClientSimpleStream(new Stream));
    EXPECT_EQ(Stream::deleted, 2);
}

TEST_F(Catalogue, SinksAndFiltersCountTheirOwnReferences) {
    // Starts with the one reference that adopted takes over below without adding to it.
    static int sReferences = 1;
    static QOBContainer* sSink = nullptr;
    Provide(Proc<QOBError*(QOBContainer*)>("QOBFilterInterface", "AddRef"), [](auto) { ++sReferences; });
    Provide(Proc<void(QOBContainer*)>("QOBFilterInterface", "Release"), [](auto) { --sReferences; });
    Provide(Proc<QOBContainer*(QOBContainer*)>("QOBFilterInterface", "PeekTarget"), [](auto) { return sSink; });
    struct Filter : QOBClientFilter {
        void Write(void const*, std::size_t) override {}
        void Close() override {}
        void const* GetPostScriptFilter() override { return nullptr; }
    } const filter;
    QOBContainer sink;
    sSink = &sink;
    {
        CQOBFilter const adopted(&sink, true);
        CQOBFilter const copy = adopted;
        EXPECT_EQ(filter.GetTarget(), &sink);
        // One for adopted, one for its copy and one that the filter took when it was asked for its
        // target. The end of the block takes away the first two.
        EXPECT_EQ(sReferences, 3);
    }
    EXPECT_EQ(sReferences, 1);  // that of the target
    EXPECT_THROW(CQOBProgress(nullptr), CQOBError);
}

TEST_F(Catalogue, SharedDataGoesWithItsLastRecord) {
    static int sDisposed = 0;
    CQOBDataBlockPtr const block("data", 4, nullptr, [](void*, char const*) { ++sDisposed; });
    // 1 adds a reference and 0 gives one back. The block starts with one, so the count goes 1, 2,
    // 1, 0, and the data is disposed of only at the last step.
    block.proc(block.shared, 1);
    block.proc(block.shared, 0);
    EXPECT_EQ(sDisposed, 0);
    block.proc(block.shared, 0);
    EXPECT_EQ(sDisposed, 1);

    // Gives no buffer, as if memory had run out.
    Provide(
        Proc<void*(std::size_t, void*, void (*)(void*), void (*)(void*), void*)>("QOBSharedBuffInterface", "NewBuffer"),
        [](auto...) -> void* { return nullptr; });
    auto const dispose = [](void*) { ++sDisposed; };
    EXPECT_THROW(CQOBSharedBuff::NewBuffer(1, &sDisposed, dispose, nullptr, nullptr), std::bad_alloc);
    // The data was handed over with the call, so it is disposed of even though the call throws. A
    // caller that also freed it would do so twice.
    EXPECT_EQ(sDisposed, 2);
}
