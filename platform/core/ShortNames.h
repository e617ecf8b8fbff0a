/*
 * Lifts often used names of the platform's libraries into the global namespace, so whoever
 * includes this header gets them unqualified. It also gives short names to the two counted
 * pointers and to the common geometry types.
 */
#pragma once

#include <boost/intrusive_ptr.hpp>

#include "platform/core/ZKL/Interface.h"
#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/Geometry.h"
#include "platform/core/qelcore/Guid.h"
#include "platform/core/qelcore/ImmutableString.h"
#include "platform/core/qelcore/PropList.h"
#include "platform/core/qelcore/RefCountedObject.h"
#include "platform/core/qelcore/Text.h"

// The names that the other rooms, the frontend and the app use most.
using qelcore::UTF16String;
using qelcore::UTF8String;
using qelcore::filesupport::Dir;
using qelcore::filesupport::File;
using qelcore::proplist::PropList;
using qelcore::utility::Guid;
using qelcore::utility::ImmutableString;
using qelcore::utility::RefCountedObject;
using ZKL::Result;
// Throws NullInterfaceException when used while empty, and can ask the object for another
// interface with Query.
template <class T> using Ref = ZKL::InterfaceRef<T>;
// Plain counted pointer, without that check and without Query.
template <class T> using Ptr = boost::intrusive_ptr<T>;
using PointF = qelcore::geom::PointT<float>;
using SizeF = qelcore::geom::SizeT<float>;
using RectF = qelcore::geom::RectT<float>;
using RectI = qelcore::geom::RectT<int>;
