#pragma once

namespace qelcore::geom {
template <class T> struct PointT {
    T x{}, y{};
    bool operator==(PointT const&) const = default;
};
template <class T> struct SizeT {
    T width{}, height{};
    bool operator==(SizeT const&) const = default;
};
// left, top, width, height: always in this order
template <class T> struct RectT {
    T x{}, y{}, width{}, height{};
    // left and top edge belong to it, right and bottom edge don't
    bool Contains(PointT<T> point) const;
    bool operator==(RectT const&) const = default;
};
}  // namespace qelcore::geom
