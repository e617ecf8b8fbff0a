#pragma once

namespace qelcore::geom {
template <class T> struct PointT {
    T x{};
    T y{};
    bool operator==(PointT const&) const = default;
};

template <class T> struct SizeT {
    T width{};
    T height{};
    bool operator==(SizeT const&) const = default;
};

// left, top, width, height: always in this order
template <class T> struct RectT {
    T x{};
    T y{};
    T width{};
    T height{};
    // Left and top edge belong to it, right and bottom edge don't.
    bool Contains(PointT<T> point) const {
        return point.x >= x && point.y >= y && point.x < x + width && point.y < y + height;
    }
    bool operator==(RectT const&) const = default;
};
}  // namespace qelcore::geom
