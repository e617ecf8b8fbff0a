#pragma once

#include "sorvik/public/include/source/ClientObjects.h"
#include "sorvik/public/include/source/RDXPort.h"

// Makes opaque drawings of transparent ones, tile by tile.
namespace QOB_T_MT {
struct RDXFlatteningPortManager;
struct RDXFlatteningSettings;

enum class RDXFlatteningTilingOptions : std::uint32_t {};

// Hears of the work while it goes on. A port that it gives gets the objects in question.
class CRDXFlattenerEvents {
public:
    virtual ~CRDXFlattenerEvents() = default;
    virtual void ComplexityRegion(SVKRealCoordRect const& region, float complexity) = 0;
    virtual void FlattenerStage(unsigned stage, float part) = 0;
    virtual void StartObjectEnumeration(unsigned count) = 0;
    virtual void NewObject(CRDXImage const& image, CRDXPaint const& paint) = 0;
    virtual CRDXPort GetRasterizingListener() = 0;
    virtual unsigned QueryVDPGroupAction(CZUVDictionary const& group) = 0;
    virtual CRDXPort GetVDPGroupEnumerationListener() = 0;
};

consteval std::size_t Setting(char const* method) { return At("RDXFlatSettingsInterface", method); }
class CRDXFlatteningSettings : public Handle<RDXFlatteningSettings> {
public:
    static void** GetProcs() {
        return Needed(GetGlobalRDXFlatSettingsInterfaceProcs(), "couldn't load flattening settings manager interface");
    }
    CRDXFlatteningSettings(unsigned a, float b, float c, float d, float e, float f, unsigned g);
    CRDXFlatteningSettings(RDXFlatteningSettings* settings, bool adopt = false) : Handle(settings, adopt) {
        GetProcs();
    }

    void SetUseComplexRegions(bool use) const { Ask(Setting("SetUseComplexRegions"), *this, use); }
    void SetFlatteningLevel(float level) const { Ask(Setting("SetFlatteningLevel"), *this, level); }
    void SetTextOptions(unsigned options) const { Ask(Setting("SetTextOptions"), *this, options); }
    void SetPlanarMapOptions(unsigned options) const { Ask(Setting("SetPlanarMapOptions"), *this, options); }
    void SetMaxImageSize(unsigned size) const { Ask(Setting("SetMaxImageSize"), *this, size); }
    void SetFlattenerEventsHandler(CRDXFlattenerEvents const& handler) const;  // the handler outlives the work
    void SetAdaptiveThreshold(float threshold) const { Ask(Setting("SetAdaptiveThreshold"), *this, threshold); }
    void SetMinimumStrokePath(float width) const { Ask(Setting("SetMinimumStrokePath"), *this, width); }

    bool GetUseComplexRegions() const { return Get<std::uint32_t>(Setting("GetUseComplexRegions"), *this); }
    float GetFlatteningLevel() const { return Get<float>(Setting("GetFlatteningLevel"), *this); }
    unsigned GetTextOptions() const { return Get<unsigned>(Setting("GetTextOptions"), *this); }
    unsigned GetPlanarMapOptions() const { return Get<unsigned>(Setting("GetPlanarMapOptions"), *this); }
    unsigned GetMaxImageSize() const { return Get<unsigned>(Setting("GetMaxImageSize"), *this); }
    CRDXFlattenerEvents* GetFlattenerEventsHandler() const;
    float GetAdaptiveThreshold() const { return Get<float>(Setting("GetAdaptiveThreshold"), *this); }
    float GetMinimumStrokePath() const { return Get<float>(Setting("GetMinimumStrokePath"), *this); }
};

class CRDXFlatteningPort : public CRDXGStatePort {
public:
    static void** GetProcs() { return GetGlobalRDXFlatteningPortInterfaceProcs(); }
    CRDXFlatteningPort(CRDXFlatteningSettings const& settings, CRDXColorSpace const& space,
                       SVKRealCoordRect const* bounds)
        : CRDXGStatePort(
              MakeLast<RDXGStatePort>(At("RDXFlatteningPortInterface", "NewFlatPort"), settings, space, bounds), true) {
    }
    CRDXFlatteningPort(RDXGStatePort* port, bool adopt = false) : CRDXGStatePort(port, adopt) {}
    explicit CRDXFlatteningPort(CRDXPort const& port);  // empty for a port of another kind

    bool ShowPage(CRDXPort const& target, CQOBProgress const& progress) const {
        Ask(At("RDXFlatteningPortInterface", "ShowPageB"), *this, target, progress);
        return true;
    }
    CRDXColorSpace GetCompositeColorSpace() const {
        return Get<RDXColorSpace*>(At("RDXFlatteningPortInterface", "GetCompositeColorSpace"), *this);
    }
    CRDXFlatteningSettings GetSettings() const {
        return Get<RDXFlatteningSettings*>(At("RDXFlatteningPortInterface", "GetSettings"), *this);
    }
};

consteval std::size_t Tiles(char const* method) { return At("RDXFlatteningPortManagerInterface", method); }
class CRDXFlatteningPortManager : public Handle<RDXFlatteningPortManager> {
public:
    static void** GetProcs() {
        return Needed(GetGlobalRDXFlatteningPortManagerInterfaceProcs(),
                      "couldn't load flattening port manager interface");
    }
    CRDXFlatteningPortManager(CRDXFlatteningSettings const& settings, CRDXColorSpace const& space,
                              SVKRealCoordRect const& bounds, RDXFlatteningTilingOptions options, float a, float b);
    CRDXFlatteningPortManager(RDXFlatteningPortManager* manager, bool adopt = false) : Handle(manager, adopt) {
        GetProcs();
    }

    bool NextTile() const { return Get<std::uint32_t>(Tiles("NextTile"), *this); }
    SVKRealCoordRect GetCurrentTile() const { return Get<SVKRealCoordRect>(Tiles("GetCurrentTile"), *this); }
    unsigned GetNumberOfTiles() const { return Get<unsigned>(Tiles("GetNumberOfTiles"), *this); }
    CRDXFlatteningPort GetFlatteningPortForCurrentTile() const {
        return Get<RDXGStatePort*>(Tiles("GetFlatteningPortForCurrentTile"), *this);
    }
    CRDXFlatteningSettings GetSettings() const { return Get<RDXFlatteningSettings*>(Tiles("GetSettings"), *this); }

    // Shows the remaining tiles. The list is not needed for it.
    void ShowPage(CRDXDisplayListPort& list, CRDXPort const& target, CQOBProgress const& progress) const;
};
}  // namespace QOB_T_MT
