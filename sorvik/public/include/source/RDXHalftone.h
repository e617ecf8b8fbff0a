#pragma once

#include "sorvik/public/include/source/RDXColor.h"

// How shades become dots in print.
namespace QOB_T_MT {
struct RDXHalftoneList;

using CRDXHalftoneListBase = Handle<RDXHalftoneList>;
using CRDXHalftoneList = CRDXHalftoneListBase;

// The data is empty when there is none.
struct RDXThresholdArray {
    std::uint32_t width = 0;
    std::uint32_t height = 0;
    CQOBPositionableStream data{nullptr};
};

class CRDXHalftone : public CRDXHalftoneBase {
public:
    using CRDXHalftoneBase::CRDXHalftoneBase;

    // Each fills the caller's variables in the order in which the type has them: numbers, names, functions, halftones
    // and threshold arrays. What a failure leaves out stays empty.
    template <class... Variables> void GetParametersType1(Variables&... all) const {
        Fill(At("RDXHalftoneInterface", "GetParametersType1"), all...);
    }
    template <class... Variables> void GetParametersType5(Variables&... all) const {
        Fill(At("RDXHalftoneInterface", "GetParametersType5"), all...);
    }
    template <class... Variables> void GetParametersType6(Variables&... all) const {
        Fill(At("RDXHalftoneInterface", "GetParametersType6"), all...);
    }
    template <class... Variables> void GetParametersType10(Variables&... all) const {
        Fill(At("RDXHalftoneInterface", "GetParametersType10"), all...);
    }
    template <class... Variables> void GetParametersType16(Variables&... all) const {
        Fill(At("RDXHalftoneInterface", "GetParametersType16"), all...);
    }
    std::uint32_t GetInfo() const {
        std::uint32_t info = 0;
        Fill(At("RDXHalftoneInterface", "GetInfo"), info);
        return info;
    }

private:
    template <class... Variables> void Fill(std::size_t proc, Variables&... all) const {
        AskQuietly(proc, Raw(*this), Place<Variables>(&all).Address()...);
    }
};

// The proc writes the stream's object.
template <> class Place<RDXThresholdArray> {
public:
    struct Written {
        std::uint32_t width = 0;
        std::uint32_t height = 0;
        QOBContainer* data = nullptr;
    };
    explicit Place(RDXThresholdArray* array) : mArray(array) {}
    Place(Place const&) = delete;
    Place& operator=(Place const&) = delete;
    ~Place() noexcept(false) { *mArray = {mWritten.width, mWritten.height, CQOBPositionableStream(mWritten.data)}; }
    Written* Address() { return &mWritten; }

private:
    RDXThresholdArray* mArray;
    Written mWritten;
};

struct CRDXNewHalftone {
    static bool Init() { return GetGlobalRDXNewHalftoneInterfaceProcs(); }
    static constexpr Maker<RDXHalftone*(...)> NewHalftoneType1{At("RDXNewHalftoneInterface", "NewHalftoneType1")};
    static constexpr Maker<RDXHalftone*(...)> NewHalftoneType5{At("RDXNewHalftoneInterface", "NewHalftoneType5")};
    static constexpr Maker<RDXHalftone*(...)> NewHalftoneType6{At("RDXNewHalftoneInterface", "NewHalftoneType6")};
    static constexpr Maker<RDXHalftone*(...)> NewHalftoneType10{At("RDXNewHalftoneInterface", "NewHalftoneType10")};
    static constexpr Maker<RDXHalftone*(...)> NewHalftoneType16{At("RDXNewHalftoneInterface", "NewHalftoneType16")};
};

struct CRDXNewHalftoneList {
    static bool Init() {
        return Needed(GetGlobalRDXNewHalftoneListInterfaceProcs(), "couldn't construct CRDXNewHalftoneList");
    }
    template <class... Args> static RDXHalftoneList* NewHalftoneList(Args const&... args) {
        Init();
        return Make<RDXHalftoneList>(At("RDXNewHalftoneListInterface", "NewHalftoneList"), args...);
    }
};
}  // namespace QOB_T_MT
