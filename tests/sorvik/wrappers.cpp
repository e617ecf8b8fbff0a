// Where a wrapper does more than to pass its arguments on.

#include <gtest/gtest.h>

#include <cstring>
#include <stdexcept>

#include "platform/graphics/QOB/Object.h"
#include "platform/graphics/RDX/Engine.h"
#include "sorvik/public/include/source/GPLine.h"
#include "sorvik/public/include/source/RDXArtwork.h"
#include "sorvik/public/include/source/RDXFlattening.h"
#include "sorvik/public/include/source/RDXHalftone.h"
#include "sorvik/public/include/source/RDXUtils.h"

using namespace QOB_T_MT;

namespace {
class Wrappers : public testing::Test {
protected:
    Wrappers() : host(QOBHostInit(nullptr, nullptr, nullptr)) { RDXInitialize(host, 0, 0, 0); }
    ~Wrappers() override {
        RDXTerminate();
        QOBHostTerminate();
    }
    QOBLookup const host;
};

// An object that answers for the methods of some interfaces.
struct Object : QOBContainer {
    explicit Object(std::vector<char const*> interfaces) : interfaces(std::move(interfaces)) {}
    std::vector<char const*> MethodTables() const override { return interfaces; }
    template <class T> operator T*() { return reinterpret_cast<T*>(static_cast<QOBContainer*>(this)); }
    std::vector<char const*> interfaces;
};

template <class Function> Function As(void* proc) { return reinterpret_cast<Function>(proc); }

struct Segment : ClientGPLineSegment {
    using ClientGPLineSegment::ClientGPLineSegment;
    ~Segment() override { ++deleted; }
    CGPLineSegment Clone() override { return segment; }
    void SetNextSegment(CGPLineSegment const&) override { throw 5; }
    bool OverridesMethod(PipelineOverrides) override { throw std::runtime_error("no method"); }
    CGPLineSegment GetNextSegmentForMethod(PipelineOverrides) override { return segment; }
    void Initialize(CGPLineSegment const&, Handle<GPLineSegmentList> const&, Handle<GPLineMgr> const&,
                    CRDXPort const&) override {}
    void SetOverPrint(bool overPrint) override { heard = overPrint; }
    bool heard = false;
    static inline int deleted = 0;
};
}  // namespace

TEST_F(Wrappers, TextsFallBackToTheOlderProc) {
    ProvideNothing("QX");
    static int sOlder = 0;
    static QXText* const kText = reinterpret_cast<QXText*>(&sOlder);
    using Older = QOBError*(QXFontInstance*, unsigned char const*, unsigned long, bool, _t_SVKFloatPoint const*,
                            std::uintptr_t, std::uint32_t, std::uintptr_t, QXText**);
    using Newer =
        QOBError*(QXFontInstance*, unsigned char const*, unsigned long, bool, _t_SVKFloatPoint const*, std::uintptr_t,
                  std::uint32_t, std::uintptr_t, std::uintptr_t, std::uint32_t, std::uintptr_t, QXText**);
    Provide(Proc<Older>("QXNewTextInterface", "NewFontInstCPText"),
            [](auto, auto, unsigned long count, bool flag, auto, auto, auto, std::uintptr_t third, QXText*& made) {
                sOlder += count == 2 && flag && third == 9;
                made = kText;
            });
    auto const make = [] { return CQXNewText::NewTextFontInstanceCP({}, nullptr, 2, {}, true, {7, 8, 9}, {1, 2, 3}); };

    Provide(Proc<Newer>("QXNewTextInterfaceV2", "NewFontInstCPText"),
            [](auto...) { throw std::runtime_error("no such font"); });
    EXPECT_FALSE(make());
    Provide(Proc<Newer>("QXNewTextInterfaceV2", "NewFontInstCPText"), [](auto...) { throw std::bad_alloc(); });
    QOBUnregisterInterface("Some other");
    EXPECT_THROW(make(), std::bad_alloc);
    EXPECT_EQ(sOlder, 0);
    Withdraw("QXNewTextInterfaceV2");
    EXPECT_EQ(make(), kText);
    EXPECT_EQ(sOlder, 1);
}

TEST_F(Wrappers, FontsAreCountedByTheirEngine) {
    ProvideNothing("QX");
    static int sReferences = 0;
    static bool sRefuses = false;
    Provide(Proc<int(void*)>("QXBaseInterface", "AddRef"), [](auto) { return sRefuses ? 0 : ++sReferences; });
    Provide(Proc<void(void*)>("QXBaseInterface", "Release"), [](auto) { --sReferences; });
    Provide(Proc<QOBError*(QXFamily*, unsigned long const*, QXFontDict**)>("QXFamilyInterface", "GetNthFont"),
            [](auto, unsigned long const& index, QXFontDict*& font) {
                font = index == 3 ? reinterpret_cast<QXFontDict*>(&sReferences) : nullptr;
            });
    {
        CQXFontDict const font = CQXFamily()[3];
        EXPECT_TRUE(font);
        EXPECT_EQ(sReferences, 1);
        sRefuses = true;
        EXPECT_FALSE(CQXFamily()[3]);
    }
    EXPECT_EQ(sReferences, 0);
}

// The stack's object for artwork of the program, with the functions that it was given.
namespace {
struct Artwork : RDXEPSClient {
    bool PlayArtwork(CRDXPort const&) override { throw std::runtime_error("no paper"); }
    CRDXOPI GetOPI() override { return opi; }
    CRDXOPI opi;
};
struct {
    QOBError* (*getType)(RDXEPSClient*, std::uint32_t*);
    QOBError* (*playArtwork)(RDXEPSClient*, RDXPort*);
    QOBError* (*getOPI)(RDXEPSClient*, RDXOPI**);
    QOBError* (*playEPS)(RDXEPSClient*, RDXGStatePort*);
    QOBError* (*remove)(RDXEPSClient*);
} sArtwork;
}  // namespace

TEST_F(Wrappers, ArtworkAnswersWithErrorsAndHandsItsObjectsOver) {
    Provide(Proc<QOBContainer*(RDXEPSClient*, void*, void*, void*, void*, void*, void*, void*, void*, void*, void*)>(
                "RDXNewEPSClientInterface", "NewEPSClient"),
            [](auto, void* getType, void* playArtwork, auto, auto, void* getOPI, auto, auto, void* playEPS, auto,
               void* remove) -> QOBContainer* {
                sArtwork = {As<decltype(sArtwork.getType)>(getType), As<decltype(sArtwork.playArtwork)>(playArtwork),
                            As<decltype(sArtwork.getOPI)>(getOPI), As<decltype(sArtwork.playEPS)>(playEPS),
                            As<decltype(sArtwork.remove)>(remove)};
                return new Object({"RDXEPSClientInterface"});
            });
    Provide(Proc<void(QOBContainer*)>("QOBContainerInterface", "DecrementWithoutDelete"),
            [](QOBContainer& object) { --object.references; });
    QOBUnregisterInterface("Some other");  // joining has looked the containers up already

    auto* const client = new Artwork;
    {
        CRDXEPSClient const artwork(client);
        Object port({"RDXPortInterface", "RDXGStatePortInterface"});
        std::uint32_t type = 0;
        EXPECT_STREQ(CQOBError(sArtwork.getType(client, nullptr)).what(), "client getType bad params");
        EXPECT_FALSE(sArtwork.getType(client, &type));
        EXPECT_TRUE(CQOBError(sArtwork.playArtwork(client, port)).Matches(kCoreComponent, kGenericError));
        EXPECT_STREQ(CQOBError(sArtwork.playEPS(client, port)).what(), "client playEPS failed");

        Object opi({});
        client->opi = CRDXOPI(opi);
        RDXOPI* given = nullptr;
        EXPECT_FALSE(sArtwork.getOPI(client, &given));
        EXPECT_EQ(given, static_cast<RDXOPI*>(opi));
        EXPECT_EQ(opi.references, 2);  // this one and the client's: the stack counts for itself
        client->opi = {};
        EXPECT_EQ(port.references, 1);
    }
    EXPECT_FALSE(sArtwork.remove(client));
    EXPECT_EQ(ObjectCount(), 0);
}

TEST_F(Wrappers, SegmentsOfTheProgramReportWhatTheyThrow) {
    static std::string sReport;
    QOBClientTerminate();
    QOBClientInit([](char const* interfaceName, char const* method, char const* proc) {
        auto* const report = +[](char const* text) { sReport = text; };
        return std::strcmp(method, "QOBReportError") ? QOBGetGetProcAddress()(interfaceName, method, proc)
                                                     : reinterpret_cast<void*>(report);
    });
    auto const record = CNewGPLineSegment::GetGPLineSegmentCallbacks();
    EXPECT_EQ(record.size, 480u);
    for (void* const proc : record.procs) EXPECT_TRUE(proc);

    Segment client;
    EXPECT_EQ(As<std::uint32_t (*)(void*, PipelineOverrides)>(record.procs[3])(&client, {}), 0u);
    EXPECT_EQ(sReport, "no method");
    As<void (*)(void*, void*)>(record.procs[2])(&client, nullptr);
    EXPECT_EQ(sReport, "unknown QOB error");
    As<void (*)(void*, std::uint32_t)>(record.procs[25])(&client, 2);  // SetOverPrint
    EXPECT_TRUE(client.heard);
}

TEST_F(Wrappers, AProgressReportThatThrowsStopsTheWork) {
    struct Report : QOBClientProgress {
        bool Update(float part, char const*, long) override { return part < 1 ? true : throw 5; }
    } report;
    static int (*sUpdate)(QOBClientProgress*, float, char const*, long) = nullptr;
    Provide(Proc<QOBContainer*(QOBClientProgress*, void*, void*)>("QOBProgressInterface", "NewClientProgress"),
            [](auto, void* update, auto) -> QOBContainer* {
                sUpdate = As<decltype(sUpdate)>(update);
                return nullptr;
            });
    CQOBProgress::_NewClientProgress(&report);
    EXPECT_EQ(sUpdate(&report, 0, "", 0), 1);
    EXPECT_EQ(sUpdate(&report, 1, "", 0), 0);
}

TEST_F(Wrappers, AClientGoesOnceWhenItsSegmentFails) {
    // A segment that is no port: the wrapper refuses it, and it takes its client along.
    struct Failing : QOBContainer {
        ~Failing() override { delete client; }
        ClientGPLineSegment* client = nullptr;
    };
    static bool sMakes = true;
    Provide(Proc<QOBContainer*(ClientGPLineSegment*, GPLineSegment*, void const*)>("NewGPLineSegmentInterface",
                                                                                   "NewExternalGPLineSegment"),
            [](ClientGPLineSegment* client, auto...) -> QOBContainer* {
                if (!sMakes) return nullptr;
                auto* const segment = new Failing;
                segment->client = client;
                return segment;
            });
    EXPECT_THROW(CGPLineSegment::NewExternalClientGPLineSegment(new Segment), CQOBError);
    EXPECT_EQ(Segment::deleted, 1);
    sMakes = false;
    EXPECT_THROW(CGPLineSegment::NewExternalClientGPLineSegment(new Segment), SVKException);
    EXPECT_EQ(Segment::deleted, 2);
    QOBClientTerminate();
    EXPECT_THROW(CGPLineSegment::NewExternalClientGPLineSegment(new Segment), SVKException);
    EXPECT_EQ(Segment::deleted, 3);
}

TEST_F(Wrappers, SomeTablesAreLookedUpOnce) {
    constexpr Proc<GPLineSegment*()> kProc("NewGPLineSegmentInterface", "NewBasicGPLineSegment");
    Provide(kProc, [] { return reinterpret_cast<GPLineSegment*>(1); });
    auto const segment = [] { return reinterpret_cast<std::uintptr_t>(CNewGPLineSegment::NewBasicGPLineSegment()); };
    EXPECT_EQ(segment(), 1u);
    Provide(kProc, [] { return reinterpret_cast<GPLineSegment*>(2); });
    QOBUnregisterInterface("Some other");
    EXPECT_EQ(segment(), 1u);
    QOBClientTerminate();
    QOBClientInit(host);
    EXPECT_EQ(segment(), 2u);
}

TEST_F(Wrappers, APortOfAnotherKindLeavesAFlatteningPortEmpty) {
    static std::uint32_t sIsFlattening = 0;
    Provide(Proc<QOBError*(RDXPort*, std::uint32_t*)>("RDXGStatePortInterface", "IsGStatePort"),
            [](auto, std::uint32_t& is) { is = 1; });
    Provide(Proc<QOBError*(RDXPort*, std::uint32_t*)>("RDXFlatteningPortInterface", "IsFlatteningPort"),
            [](auto, std::uint32_t& is) { is = sIsFlattening; });
    Object port({"RDXPortInterface", "RDXGStatePortInterface"});
    EXPECT_FALSE(CRDXFlatteningPort(CRDXPort(port)));
    EXPECT_EQ(port.references, 1);
    sIsFlattening = 1;
    EXPECT_TRUE(CRDXFlatteningPort(CRDXPort(port)));
    Object noPort({});
    EXPECT_THROW(CRDXGStatePort(CRDXPort(noPort)), CQOBError);
    EXPECT_EQ(noPort.references, 1);
}

TEST_F(Wrappers, HalftonesFillTheCallersVariables) {
    static Object sData({});
    Provide(Proc<QOBError*(RDXHalftone*, float*, RDXFunction**, Place<RDXThresholdArray>::Written*)>(
                "RDXHalftoneInterface", "GetParametersType6"),
            [](auto, float& angle, RDXFunction*& function, Place<RDXThresholdArray>::Written& array) {
                angle = 45;
                function = sData;
                array = {2, 3, &sData};
                throw std::runtime_error("counts for nothing");
            });
    {
        float angle = 0;
        CRDXFunction function;
        RDXThresholdArray array;
        CRDXHalftone().GetParametersType6(angle, function, array);
        EXPECT_EQ(angle, 45);
        EXPECT_EQ(array.height, 3u);
        EXPECT_EQ(sData.references, 3);
    }
    EXPECT_EQ(sData.references, 1);
}

TEST_F(Wrappers, ImageRecordsTellTheirColours) {
    static std::uint32_t sFamily = 0;
    static SVKIntCoordRect sBounds;
    Provide(ColorSpace::NewBaseColorSpace, [](RDXColorSpace*&, RDXColorSpaceFamily family, std::uint32_t options) {
        sFamily = static_cast<std::uint32_t>(family) * 100 + options;
    });
    Provide(Proc<void*(std::size_t, void*, void*, void*, void*)>("QOBSharedBuffInterface", "NewBuffer"),
            [](std::size_t size, auto...) { return reinterpret_cast<void*>(size); });
    Provide(Proc<void(void*)>("QOBSharedBuffInterface", "Release"), [](auto) {});
    Provide(Proc<QOBError*(RDXImage**, SVKIntCoordRect const*, void*, void*, std::uint32_t, std::uint32_t, void*)>(
                "RDXNewImageInterface", "NewImage"),
            [](RDXImage*& image, SVKIntCoordRect const& bounds, auto, void* pixels, auto...) {
                sBounds = bounds;
                image = reinterpret_cast<RDXImage*>(pixels);
            });
    auto const make = [](std::uint32_t flags) {
        _t_RDXImageRecord const record{.left = -2, .right = 2, .bottom = 3, .flags = flags, .byteWidth = 8};
        return reinterpret_cast<std::uintptr_t>(CRDXNewImage::NewImageImageRec(&record, {}, {}));
    };
    EXPECT_EQ(make(1 | 16), 24u);  // three rows of pixels
    EXPECT_EQ(sFamily, 103u);
    EXPECT_EQ(sBounds.left, -2);
    EXPECT_EQ(make(8), 0u);
}

TEST_F(Wrappers, TheGraphicsCardIsUnknownWithoutARegistry) {
    Provide(Proc<QOBError*(int*, char*, unsigned, RDXGPUVendorID*, void*, void*, int*, RDXGPUCompatibilityCode*)>(
                "RDXUtilsInterface", "CheckGPUCompatibility"),
            [](int& result, auto...) { result = 6; });
    auto vendor = RDXGPUVendorID(9);
    auto code = RDXGPUCompatibilityCode(9);
    auto const check = [&] {
        return CRDXUtils::CheckGPUCompatibility(nullptr, 0, &vendor, nullptr, nullptr, nullptr, &code);
    };
    EXPECT_EQ(check(), 6);
    EXPECT_EQ(code, RDXGPUCompatibilityCode(255));
    EXPECT_EQ(vendor, RDXGPUVendorID(3));
    vendor = RDXGPUVendorID(9);
    QOBClientTerminate();
    EXPECT_EQ(check(), 0);
    EXPECT_EQ(code, RDXGPUCompatibilityCode(1));
    EXPECT_EQ(vendor, RDXGPUVendorID(9));
    EXPECT_EQ(CRDXUtils::SetUncalProfilePolicy(1), 0x40000000u);
}

TEST_F(Wrappers, WhatIsMissingIsNamed) {
    try {
        CRDXNewImage::NewImageAlloc();
        FAIL();
    } catch (std::logic_error const& error) {
        EXPECT_STREQ(error.what(), "RDXNewImageInterface: NewAlloc is not built");
    }
    try {
        CQXEncoding::NewFromPreDefEncoding(1);
        FAIL();
    } catch (CQOBError const& error) {
        EXPECT_NE(std::strstr(error.what(), "QXEncodingInterface"), nullptr);
    }
}
