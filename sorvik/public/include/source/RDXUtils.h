/*
 * Gives typed access to process-wide functions of the graphics manager, each found by its place in
 * one interface. Calls that merely hand their arguments over are constant Asker objects whose
 * template argument is the signature. Calls with output parameters or a fallback of their own are
 * functions over AskOr or over the private AskJoined, which first checks that there is a registry.
 * The two questions about the graphics card share AskGPU, which keeps result, vendor and code in
 * locals until the question has been answered.
 */
#pragma once

#include "sorvik/public/include/source/RDXPaint.h"

enum class RDXExtendType : std::uint32_t {};
enum class RDXGPUCompatibilityCode : std::uint32_t {};
enum class RDXGPUFailOptions : std::uint32_t {};
enum class RDXGPUVendorID : std::uint32_t {};
enum class RDXGradientType : std::uint32_t {};

// What the graphics manager does for the whole process: gradients, caches, checks of the graphics card, statistics.
namespace QOB_T_MT {
// Being consteval, the search for the name is done while compiling, so a call starts from a ready
// index and compares no strings.
consteval std::size_t Utility(char const* method) { return At("RDXUtilsInterface", method); }

// A fresh table is zeroed throughout, and GetGlobalPalette takes a count that is still 0 as a
// failure.
struct _t_RDXColorTab {
    std::uint32_t count = 0;
    std::uint32_t colors[256] = {};
};

// While the process has joined no registry, all of these give 0, null or false, unless they say otherwise.
struct CRDXUtils {
    static constexpr Asker<bool(void (*)())> RegisterMonitorProc{Utility("RegisterMonitorProc")};
    static constexpr Asker<bool(void (*)())> UnregisterMonitorProc{Utility("UnregisterMonitorProc")};

    static constexpr Asker<RDXGradient*(RDXGradientType, unsigned short, RDXExtendType)> RDXGradientNew{
        Utility("RDXGradientNew")};
    static constexpr Asker<bool(RDXGradient*, unsigned short, float, float, CRDXColorSpace const&, float const*)>
        RDXGradientSetColorStop{Utility("RDXGradientSetColorStop")};
    static constexpr Asker<bool(RDXGradient*)> RDXGradientAddRef{Utility("RDXGradientAddRef")};
    static constexpr Asker<bool(RDXGradient*)> RDXGradientRelease{Utility("RDXGradientRelease")};
    static constexpr Asker<bool(RDXGradient*, RDXGradientType*, unsigned short*, RDXExtendType*)> RDXGradientGetInfo{
        Utility("RDXGradientGetInfo")};
    static bool RDXGradientGetColorStop(RDXGradient* gradient, unsigned short index, float* a, float* b,
                                        CRDXColorSpace& space, float* values) {
        // The colour space arrives in a local and is wrapped after the call has succeeded, so a
        // failed call leaves the caller's space as it was.
        RDXColorSpace* object = nullptr;
        if (!AskOr(0, Utility("RDXGradientGetColorStop"), gradient, index, a, b, &object, values)) return false;
        // Made without the second argument true that goes with newly made objects, as in
        // CRDXStripeList: this colour space comes from a gradient that exists already.
        space = CRDXColorSpace(object);
        return true;
    }

    template <class... Callbacks>
    static bool PaintImage(CRDXPaint const& paint, CRDXColorSpace const& space, SVKRealCoordRect const& bounds,
                           Callbacks const&... callbacks) {
        // The callbacks go on in the order and with the types given, so this signature does not
        // show which ones the interface expects.
        return AskOr(0, Utility("PaintImage"), paint, space, bounds, callbacks...);
    }
    static constexpr Asker<bool(RDXColorSpaceFamily, CRDXColorProfile const&)> SetUncalProfile{
        Utility("SetUncalProfile")};
    // The policy that holds now: 0x40000000 while the process has joined no registry.
    template <class... Args> static std::uint32_t SetUncalProfilePolicy(Args const&... args) {
        // The type is spelled out because the literal alone would be an int.
        return AskOr<std::uint32_t>(0x40000000, Utility("SetUncalProfilePolicy"), args...);
    }
    static bool GetGlobalPalette(_t_RDXColorTab* table, unsigned size) {
        // The && keeps the table from being read without a registry: one still filled by an
        // earlier call then gives false, whatever its count. With a registry the pointer must not
        // be null.
        return AskJoined(Utility("GetGlobalPalette"), table, size) && table->count;
    }

    static constexpr Asker<unsigned()> GetXFormCacheSizeMax{Utility("GetXFormCacheSizeMax")};
    static constexpr Asker<unsigned()> GetXFormCacheSizeUsed{Utility("GetXFormCacheSizeUsed")};
    static constexpr Asker<unsigned(unsigned)> SetXFormCacheSizeMax{Utility("SetXFormCacheSizeMax")};
    static constexpr Asker<unsigned()> FlushXFormCache{Utility("FlushXFormCache")};
    static constexpr Asker<unsigned(unsigned)> FlushGlobalCaches{Utility("FlushGlobalCaches")};
    static constexpr Asker<unsigned(unsigned)> SetClientOptions{Utility("SetClientOptions")};

    static constexpr Asker<bool(bool)> QXEnableTags{Utility("QXEnableTags")};
    static constexpr Asker<bool(void (*)(char const*))> QXEnableWarningBroadcast{Utility("QXEnableWarningBroadcast")};
    static constexpr Asker<bool(int (*)(int, char const*, void*))> QXPythonCallback{Utility("QXPythonCallback")};

    // The texts are written into the buffers. Without a registry the code is 1.
    static int CheckGPUCompatibility(char* text, unsigned length, RDXGPUVendorID* vendor, unsigned long long* a,
                                     unsigned long long* b, int* c, RDXGPUCompatibilityCode* code) {
        // Text, a, b and c go to the interface directly. Without a registry they stay untouched,
        // so a caller that reads them regardless must set them first.
        return AskGPU(vendor, code, [&](int* result, RDXGPUVendorID* itsVendor, RDXGPUCompatibilityCode* itsCode) {
            return AskJoined(Utility("CheckGPUCompatibility"), result, text, length, itsVendor, a, b, c, itsCode);
        });
    }
    static int GetGPUInfo(char* text, unsigned length, RDXGPUVendorID* vendor, unsigned long long* a, int* b,
                          RDXGPUCompatibilityCode* code) {
        // The lambda leaves the result pointer unused, so this function returns 0 with or without
        // a registry; the answer lies in the code and the other outputs.
        return AskGPU(vendor, code, [&](int*, RDXGPUVendorID* itsVendor, RDXGPUCompatibilityCode* itsCode) {
            return AskJoined(Utility("GetGPUInfo"), text, length, itsVendor, a, b, itsCode);
        });
    }
    static void GenerateGPUFailures(unsigned a, unsigned b, unsigned c, void (*report)(char const*),
                                    RDXGPUFailOptions options) {
        AskJoined(Utility("GenerateGPUFailures"), a, b, c, report, options);
    }

    static unsigned GetBoundingBoxPrecision() {
        // The interface answers through a pointer, so this starting value is what the caller gets
        // without a registry.
        unsigned precision = 0;
        AskJoined(Utility("GetBoundingBoxPrecision"), &precision);
        return precision;
    }
    static void SetBoundingBoxPrecision(unsigned precision) {
        AskJoined(Utility("SetBoundingBoxPrecision"), precision);
    }
    static bool GetSpotColorPrintPolicy() {
        bool policy = false;
        AskJoined(Utility("GetSpotColorPrintPolicy"), &policy);
        return policy;
    }
    static void SetSpotColorPrintPolicy(bool policy) { AskJoined(Utility("SetSpotColorPrintPolicy"), policy); }

private:
    // Whether there was somebody to ask. An error is thrown.
    template <class... Args> static bool AskJoined(std::size_t proc, Args const&... args) {
        if (!GetGlobalRDXUtilsInterfaceProcs()) return false;
        // The return value of Ask is dropped: true means that the question was put, not how it was
        // answered.
        Ask(proc, args...);
        return true;
    }
    // Runs one question with local places for its answers and copies them out afterwards. The code
    // pointer may be null, the vendor pointer may not once the question was put. Without a
    // registry the caller gets 0, a code of 1 and an untouched vendor; if the question is put but
    // nothing is written, it gets 0, a code of 255 and vendor 3.
    template <class Function> static int AskGPU(RDXGPUVendorID* vendor, RDXGPUCompatibilityCode* code, Function&& ask) {
        int result = 0;
        RDXGPUVendorID itsVendor{3};
        RDXGPUCompatibilityCode itsCode{255};
        // An error thrown in here skips the copying below, so the caller's vendor and code keep
        // their old values.
        bool const asked = ask(&result, &itsVendor, &itsCode);
        if (code) *code = asked ? itsCode : RDXGPUCompatibilityCode{1};
        if (asked) *vendor = itsVendor;
        return result;
    }
};

// A name gives the pointer that the count and accumulator calls take, and QXGetRDXCounterName
// turns a number into such a name.
inline constexpr Asker<void const*(char const*)> QXGetRDXCounter{Utility("GetRDXCounter")};
inline constexpr Asker<unsigned long(void const*)> QXGetRDXCounterCount{Utility("GetRDXCounterCount")};
inline constexpr Asker<unsigned long(void const*)> QXGetRDXCounterAccumulator{Utility("GetRDXCounterAccumulator")};
inline constexpr Asker<int()> QXGetRDXCounterNum{Utility("GetRDXCounterNum")};
inline constexpr Asker<char const*(int)> QXGetRDXCounterName{Utility("GetRDXCounterName")};
// The same chain as for the counters. Both groups use void const*, so the compiler does not notice
// a pointer passed to the wrong group.
inline constexpr Asker<void const*(char const*)> QXGetRDXMemStats{Utility("GetRDXMemStats")};
inline constexpr Asker<unsigned long(void const*)> QXGetRDXMemStatsNumAllocs{Utility("GetRDXMemStatsNumAllocs")};
inline constexpr Asker<unsigned long(void const*)> QXGetRDXMemStatsCurAlloc{Utility("GetRDXMemStatsCurAlloc")};
inline constexpr Asker<int()> QXGetRDXMemStatsNum{Utility("GetRDXMemStatsNum")};
inline constexpr Asker<char const*(int)> QXGetRDXMemStatsName{Utility("GetRDXMemStatsName")};
inline constexpr Asker<int(char const*, char const*, unsigned)> QXRDXMemStatsWrite{Utility("RDXMemStatsWrite")};
}  // namespace QOB_T_MT
