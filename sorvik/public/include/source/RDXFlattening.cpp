#include "sorvik/public/include/source/RDXFlattening.h"

namespace QOB_T_MT {
namespace {
// One of the hooks: whoever calls it gives the handler first. Without one nothing happens.
template <class Function> QOBError* Heard(void* context, Function&& call) {
    return context ? Guarded([&] { call(*static_cast<CRDXFlattenerEvents*>(context)); }) : nullptr;
}

constexpr auto kComplexityRegion = +[](void* context, SVKRealCoordRect const* region, float complexity) {
    return Heard(context, [&](auto& handler) { handler.ComplexityRegion(*region, complexity); });
};
constexpr auto kFlattenerStage = +[](void* context, std::uint32_t stage, float part) {
    return Heard(context, [&](auto& handler) { handler.FlattenerStage(stage, part); });
};
constexpr auto kStartObjectEnumeration = +[](void* context, std::uint32_t count) {
    return Heard(context, [&](auto& handler) { handler.StartObjectEnumeration(count); });
};
constexpr auto kNewObject = +[](void* context, RDXImage* image, RDXPaint* paint) {
    return Heard(context, [&](auto& handler) { handler.NewObject(image, paint); });
};
constexpr auto kGetRasterizingListener = +[](void* context, RDXPort** port) {
    *port = nullptr;
    return Heard(context, [&](auto& handler) { *port = HandOver(handler.GetRasterizingListener()); });
};
constexpr auto kQueryVDPGroupAction = +[](void* context, ZUVDictionary* group, std::uint32_t* action) {
    *action = 0;
    return Heard(context, [&](auto& handler) { *action = handler.QueryVDPGroupAction(group); });
};
constexpr auto kGetVDPGroupEnumerationListener = +[](void* context, RDXPort** port) {
    *port = nullptr;
    return Heard(context, [&](auto& handler) { *port = HandOver(handler.GetVDPGroupEnumerationListener()); });
};

struct EventRecord {
    void* unusedBefore[4] = {};
    decltype(kComplexityRegion) complexityRegion = kComplexityRegion;
    decltype(kFlattenerStage) flattenerStage = kFlattenerStage;
    decltype(kStartObjectEnumeration) startObjectEnumeration = kStartObjectEnumeration;
    decltype(kNewObject) newObject = kNewObject;
    decltype(kGetRasterizingListener) getRasterizingListener = kGetRasterizingListener;
    decltype(kQueryVDPGroupAction) queryVDPGroupAction = kQueryVDPGroupAction;
    decltype(kGetVDPGroupEnumerationListener) getVDPGroupEnumerationListener = kGetVDPGroupEnumerationListener;
    void* unusedAfter[9] = {};
};
static_assert(sizeof(EventRecord) == 160);
}  // namespace

CRDXFlatteningSettings::CRDXFlatteningSettings(unsigned a, float b, float c, float d, float e, float f, unsigned g) {
    GetProcs();
    RDXFlatteningSettings* made = nullptr;
    Ask(Setting("NewSettings"), a, g, &made, b, c, d, e, f);
    *this = {made, true};
}

void CRDXFlatteningSettings::SetFlattenerEventsHandler(CRDXFlattenerEvents const& handler) const {
    Ask(Setting("SetFlattenerEventsHandler20"), *this, EventRecord(),
        static_cast<void*>(const_cast<CRDXFlattenerEvents*>(&handler)));
}

CRDXFlattenerEvents* CRDXFlatteningSettings::GetFlattenerEventsHandler() const {
    void* hooks[7] = {};
    void* context = nullptr;
    Ask(Setting("GetFlattenerEventsHandler"), *this, &hooks[0], &hooks[1], &hooks[2], &hooks[3], &hooks[4], &hooks[5],
        &hooks[6], &context);
    return static_cast<CRDXFlattenerEvents*>(context);
}

CRDXFlatteningPort::CRDXFlatteningPort(CRDXPort const& port) : CRDXGStatePort(port) {
    if (!*this || !Get<std::uint32_t>(At("RDXFlatteningPortInterface", "IsFlatteningPort"), *this))
        CRDXGStatePort::operator=({});
}

CRDXFlatteningPortManager::CRDXFlatteningPortManager(CRDXFlatteningSettings const& settings,
                                                     CRDXColorSpace const& space, SVKRealCoordRect const& bounds,
                                                     RDXFlatteningTilingOptions options, float a, float b) {
    GetProcs();
    RDXFlatteningPortManager* made = nullptr;
    Ask(Tiles("NewManager"), settings, space, bounds, options, &made, a, b);
    *this = {made, true};
}

void CRDXFlatteningPortManager::ShowPage(CRDXDisplayListPort&, CRDXPort const& target,
                                         CQOBProgress const& progress) const {
    do {
        GetFlatteningPortForCurrentTile().ShowPage(target, progress);
    } while (NextTile());
}
}  // namespace QOB_T_MT
