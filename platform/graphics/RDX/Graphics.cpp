/*
 * Builds and edits the drawing tree and answers questions about it, through lambdas that Provide
 * ties to the procs of Procs.h. The type tag of a handle decides whether it is cast to a leaf,
 * with path, paint and alpha, or to a group, with children, symbol and matrix. Boxes come from a
 * recursive walk that multiplies matrices on the way down, while iterators step through copied
 * levels of the tree. Groups hold their children by counted reference; a child points back with a
 * bare pointer.
 */
#include <algorithm>
#include <optional>

#include "platform/graphics/RDX/Procs.h"
#include "platform/graphics/RDX/Scene.h"

namespace QOB_T_MT {
namespace {
// The tag has to be tested first, because static_cast checks nothing and would read a group's
// memory as a leaf.
GraphicLeaf& AsLeaf(RDXGraphic& graphic) {
    if (graphic.type != RDXGraphicType::kLeaf) throw std::invalid_argument("a group where a leaf is needed");
    return static_cast<GraphicLeaf&>(graphic);
}

GraphicGroup& AsGroup(RDXGraphic& graphic) {
    if (graphic.type != RDXGraphicType::kGroup) throw std::invalid_argument("a leaf where a group is needed");
    return static_cast<GraphicGroup&>(graphic);
}

// Applies inner first, then outer. With outer scaling by 2 and inner moving x by 3, tx becomes 2 *
// 3 = 6, so x = 1 lands on 2 * 1 + 6 = 8, the same as 2 * (1 + 3).
SVKCoordMatrix Combined(SVKCoordMatrix const& outer, SVKCoordMatrix const& inner) {
    return {outer.a * inner.a + outer.c * inner.b,
            outer.b * inner.a + outer.d * inner.b,
            outer.a * inner.c + outer.c * inner.d,
            outer.b * inner.c + outer.d * inner.d,
            outer.a * inner.tx + outer.c * inner.ty + outer.tx,
            outer.b * inner.tx + outer.d * inner.ty + outer.ty};
}

class Bounds {
public:
    void Add(RDXGraphic const& graphic, SVKCoordMatrix const& matrix) {
        if (graphic.type == RDXGraphicType::kGroup) {
            auto const& group = static_cast<GraphicGroup const&>(graphic);
            AddContent(group, Combined(matrix, group.matrix));
        } else if (auto const& path = static_cast<GraphicLeaf const&>(graphic).path) {
            for (std::size_t i = 0; i < path->points.size(); i += 2)
                AddPoint(matrix, path->points[i], path->points[i + 1]);
        }
    }

    // Leaves the group's own matrix to the caller: Add multiplies it in for nested groups, and
    // GetBoundingBox passes the identity to keep out that of the top one. The symbol counts like a
    // child, the group's graphic does not.
    void AddContent(GraphicGroup const& group, SVKCoordMatrix const& matrix) {
        if (group.symbol) Add(*group.symbol, matrix);
        for (auto const& child : group.children) Add(*child, matrix);
    }

    SVKRealCoordRect Box() const { return mBox.value_or(SVKRealCoordRect{}); }

private:
    void AddPoint(SVKCoordMatrix const& m, float x, float y) {
        float const px = m.a * x + m.c * y + m.tx;
        float const py = m.b * x + m.d * y + m.ty;
        // The first point seeds the box, so a lone point at (5, 7) gives 5, 7, 5, 7 and the origin
        // is not pulled in.
        if (!mBox) mBox = {px, py, px, py};
        mBox = {std::min(mBox->left, px), std::min(mBox->top, py), std::max(mBox->right, px),
                std::max(mBox->bottom, py)};
    }

    std::optional<SVKRealCoordRect> mBox;
};

void ProvideLeaves() {
    Provide(Graphic::NewRDXGraphicLeaf, [](RDXGraphic*& made, RDXPaint* paint, auto, RDXPath* path, auto) {
        auto* const leaf = new GraphicLeaf;
        leaf->paint = paint;
        leaf->path = path;
        made = leaf;
    });
    Provide(Graphic::NewRDXFullGraphicLeaf,
            [](RDXGraphic*& made, RDXPath* path, auto, RDXPaint* paint, auto, auto, float alpha, auto...) {
                auto* const leaf = new GraphicLeaf;
                leaf->paint = paint;
                leaf->path = path;
                leaf->alpha = alpha;
                made = leaf;
            });
    Provide(Graphic::SetColorServer, [](RDXGraphic& leaf, RDXPaint* paint, auto) { AsLeaf(leaf).paint = paint; });
    Provide(Graphic::GetColorServer,
            [](RDXGraphic& leaf, RDXPaint*& paint, auto) { paint = AsLeaf(leaf).paint.get(); });
    Provide(Graphic::SetAlpha, [](RDXGraphic& leaf, float alpha) { AsLeaf(leaf).alpha = alpha; });
    Provide(Graphic::GetAlpha, [](RDXGraphic& leaf, float& alpha) { alpha = AsLeaf(leaf).alpha; });
    Provide(Graphic::SetPath, [](RDXGraphic& leaf, RDXPath* path, auto) { AsLeaf(leaf).path = path; });
    Provide(Graphic::GetPath, [](RDXGraphic& leaf, RDXPath*& path, auto) { path = AsLeaf(leaf).path.get(); });
}

void ProvideAllKinds() {
    Provide(Graphic::GetType, [](RDXGraphic& graphic, RDXGraphicType& type) { type = graphic.type; });
    Provide(Graphic::SetUserData, [](RDXGraphic& graphic, void const* data, RDXUserDataCallback callback) {
        graphic.userData = data;
        graphic.userDataCallback = callback;
    });
    Provide(Graphic::GetUserData, [](RDXGraphic& graphic, void const*& data, RDXUserDataCallback& callback) {
        data = graphic.userData;
        callback = graphic.userDataCallback;
    });
    // Works in the one group that parent names. A graphic held only as a symbol or as a group's
    // graphic has no parent from that, and is refused.
    Provide(Graphic::ReplaceThisGraphic, [](RDXGraphic& graphic, RDXGraphic& replacement) {
        if (!graphic.parent) throw std::invalid_argument("the graphic is in no group");
        auto& children = AsGroup(*graphic.parent).children;
        auto const place = std::find(children.begin(), children.end(), &graphic);
        replacement.parent = graphic.parent;
        // Cleared before the slot is overwritten, since that drops the group's reference and may
        // destroy the graphic.
        graphic.parent = nullptr;
        *place = &replacement;
    });
}

void ProvideGroups() {
    Provide(Group::NewGroup,
            [](RDXGraphic*& made, auto, SVKCoordMatrix const* matrix, auto, RDXGraphic* graphic, auto...) {
                auto* const group = new GraphicGroup;
                if (matrix) group->matrix = *matrix;
                group->graphic = graphic;
                made = group;
            });
    Provide(Group::SetGroupMatrix,
            [](RDXGraphic& group, SVKCoordMatrix const& matrix) { AsGroup(group).matrix = matrix; });
    Provide(Group::GetGroupMatrix, [](RDXGraphic& group, SVKCoordMatrix& matrix) { matrix = AsGroup(group).matrix; });
    Provide(Group::SetGroupGraphic, [](RDXGraphic& group, RDXGraphic* graphic) { AsGroup(group).graphic = graphic; });
    Provide(Group::GetGroupGraphic,
            [](RDXGraphic& group, RDXGraphic*& graphic) { graphic = AsGroup(group).graphic.get(); });
    Provide(Group::SetGroupNamedDict, [](RDXGraphic& group, QOBStringAtom& name, ZUVDictionary* dictionary) {
        AsGroup(group).dictionaries[&name] = dictionary;
    });
    Provide(Group::GetGroupNamedDict, [](RDXGraphic& group, QOBStringAtom& name, ZUVDictionary*& dictionary) {
        auto const& dictionaries = AsGroup(group).dictionaries;
        // Keys compare by atom pointer, not by text. A missing name and a name that was set to
        // null both give null.
        auto const found = dictionaries.find(&name);
        dictionary = found == dictionaries.end() ? nullptr : found->second.get();
    });
    Provide(Group::GetBoundingBox, [](RDXGraphic& group, SVKRealCoordRect& box) {
        Bounds bounds;
        bounds.AddContent(AsGroup(group), {});
        box = bounds.Box();
    });
    // AsGroup throws before anything changes when the target is a leaf. A child appended to group
    // A and then to B stands in both lists, but its parent is B.
    Provide(Group::AppendGraphic, [](RDXGraphic& group, RDXGraphic& child) {
        AsGroup(group).children.emplace_back(&child);
        child.parent = &group;
    });
    Provide(Group::PrependGraphic, [](RDXGraphic& group, RDXGraphic& child) {
        auto& children = AsGroup(group).children;
        children.emplace(children.begin(), &child);
        child.parent = &group;
    });
    // Sets no parent, since several groups may hold the same symbol. A second call replaces the
    // first symbol.
    Provide(Group::AttachSymbol, [](RDXGraphic& group, RDXGraphic& symbol) { AsGroup(group).symbol = &symbol; });
}

void ProvideIterators() {
    Provide(Iterator::NewRDXGraphicIterator, [](RDXGraphicIterator*& made, RDXGraphic* group, auto, auto) {
        // Adopts the new object's reference without adding one, so a throw on the way releases the
        // iterator; detach then hands that reference to the caller.
        Kept<RDXGraphicIterator> iterator(new RDXGraphicIterator, false);
        // One level exists even over null, and Ascend never removes it, because Current reads
        // levels.back() without a check.
        iterator->levels.emplace_back();
        if (group) iterator->levels.back().graphics.emplace_back(group);
        made = iterator.detach();
    });
    Provide(Iterator::Descend, [](RDXGraphicIterator& iterator) {
        auto* const current = iterator.Current();
        if (!current) throw std::out_of_range("nothing to go down into");
        auto const& group = AsGroup(*current);
        // A copy of the list: later changes to the group do not show in this level, and its
        // graphics stay alive until the iterator leaves it. With symbol S and children A and B the
        // level reads S, A, B.
        RDXGraphicIterator::Level level{group.children};
        if (group.symbol) level.graphics.insert(level.graphics.begin(), group.symbol);
        iterator.levels.push_back(std::move(level));
    });
    Provide(Iterator::Ascend, [](RDXGraphicIterator& iterator) {
        if (iterator.levels.size() == 1) throw std::out_of_range("nothing above the first group");
        iterator.levels.pop_back();
    });
    Provide(Iterator::Advance, [](RDXGraphicIterator& iterator) {
        // Stops one past the last graphic, so further calls change nothing.
        if (iterator.Current()) ++iterator.levels.back().position;
    });
    Provide(Iterator::PeekCurGraphic,
            [](RDXGraphicIterator& iterator, RDXGraphic*& current) { current = iterator.Current(); });
}
}  // namespace

// Children can outlive the group through other references and must not keep a dangling parent. A
// child that another group took later points there and is left alone.
GraphicGroup::~GraphicGroup() {
    for (auto const& child : children)
        if (child->parent == this) child->parent = nullptr;
}

RDXGraphic* RDXGraphicIterator::Current() const {
    auto const& level = levels.back();
    return level.position < level.graphics.size() ? level.graphics[level.position].get() : nullptr;
}

void ProvideGraphics() {
    ProvideAllKinds();
    ProvideLeaves();
    ProvideGroups();
    ProvideIterators();
}
}  // namespace QOB_T_MT
