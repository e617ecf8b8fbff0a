/*
 * Gives out the proc table of a QOB or RDX interface, one getter for one interface name. The name
 * becomes a row number during compilation through Interface, and LoadInterface turns that number
 * into the table when the getter runs. No getter keeps a result of its own, so each call asks
 * LoadInterface again. Callers must test for null before they index the table, and a null kept
 * from before the process joined a registry says nothing about later calls.
 */
#pragma once

#include "sorvik/public/include/source/Client.h"

// The functions of an interface, in the order in which it names them. Null while the process has joined no registry.
namespace QOB_T_MT {
// Being consteval, this takes only names that are known during compilation, and the getters carry
// a plain number at run time instead of a string to search for.
consteval std::size_t Interface(char const* name) { return FirstRow(name); }

inline void** GetGlobalQOBStreamFactoryInterfaceProcs() {
    return LoadInterface(Interface("QOBStreamFactoryInterface"));
}
inline void** GetGlobalQOBFilterInterfaceProcs() { return LoadInterface(Interface("QOBFilterInterface")); }
inline void** GetGlobalQOBProgressInterfaceProcs() { return LoadInterface(Interface("QOBProgressInterface")); }

// A name with New in it is an interface of its own, with its own row and its own table. A position
// in one table must not be used in the other, and finding one says nothing about the other.
inline void** GetGlobalRDXColorProfileInterfaceProcs() { return LoadInterface(Interface("RDXColorProfileInterface")); }
inline void** GetGlobalRDXNewColorProfileInterfaceProcs() {
    return LoadInterface(Interface("RDXNewColorProfileInterface"));
}
inline void** GetGlobalRDXColorSpaceInterfaceProcs() { return LoadInterface(Interface("RDXColorSpaceInterface")); }
inline void** GetGlobalRDXNewColorSpaceInterfaceProcs() {
    return LoadInterface(Interface("RDXNewColorSpaceInterface"));
}
inline void** GetGlobalRDXColorSpaceListInterfaceProcs() {
    return LoadInterface(Interface("RDXColorSpaceListInterface"));
}
inline void** GetGlobalRDXNewColorSpaceListInterfaceProcs() {
    return LoadInterface(Interface("RDXNewColorSpaceListInterface"));
}
inline void** GetGlobalRDXColorConvertInfoInterfaceProcs() {
    return LoadInterface(Interface("RDXColorConvertInfoInterface"));
}
inline void** GetGlobalRDXNewColorConvertInfoInterfaceProcs() {
    return LoadInterface(Interface("RDXNewColorConvertInfoInterface"));
}
inline void** GetGlobalRDXFunctionInterfaceProcs() { return LoadInterface(Interface("RDXFunctionInterface")); }
inline void** GetGlobalRDXNewFunctionInterfaceProcs() { return LoadInterface(Interface("RDXNewFunctionInterface")); }
inline void** GetGlobalRDXFunctionListInterfaceProcs() { return LoadInterface(Interface("RDXFunctionListInterface")); }
inline void** GetGlobalRDXNewFunctionListInterfaceProcs() {
    return LoadInterface(Interface("RDXNewFunctionListInterface"));
}

inline void** GetGlobalRDXPaintInterfaceProcs() { return LoadInterface(Interface("RDXPaintInterface")); }
inline void** GetGlobalRDXNewPaintInterfaceProcs() { return LoadInterface(Interface("RDXNewPaintInterface")); }
inline void** GetGlobalRDXPaintListInterfaceProcs() { return LoadInterface(Interface("RDXPaintListInterface")); }
inline void** GetGlobalRDXNewPaintListInterfaceProcs() { return LoadInterface(Interface("RDXNewPaintListInterface")); }
inline void** GetGlobalRDXPathInterfaceProcs() { return LoadInterface(Interface("RDXPathInterface")); }
inline void** GetGlobalRDXNewPathInterfaceProcs() { return LoadInterface(Interface("RDXNewPathInterface")); }
// Dictionaries are reached under the New name alone. There is no getter for a plain counterpart,
// so callers have no second table to turn to when this one is null.
inline void** GetGlobalRDXNewDictionaryInterfaceProcs() {
    return LoadInterface(Interface("RDXNewDictionaryInterface"));
}
inline void** GetGlobalRDXSharedBezierPathInterfaceProcs() {
    return LoadInterface(Interface("RDXSharedBezierPathInterface"));
}

inline void** GetGlobalRDXGraphicBaseInterfaceProcs() { return LoadInterface(Interface("RDXGraphicBaseInterface")); }
inline void** GetGlobalRDXGraphicInterfaceProcs() { return LoadInterface(Interface("RDXGraphicInterface")); }
inline void** GetGlobalRDXNewGraphicInterfaceProcs() { return LoadInterface(Interface("RDXNewGraphicInterface")); }
// The name passed here must match the registered interface name exactly, since the row is found by
// this text and not by the getter's own name.
inline void** GetGlobalRDXGraphicMetadataInterfaceProcs() {
    return LoadInterface(Interface("RDXGraphicMetadataInterface"));
}
inline void** GetGlobalRDXNewGraphicGroupInterfaceProcs() {
    return LoadInterface(Interface("RDXNewGraphicGroupInterface"));
}
inline void** GetGlobalRDXGraphicGroupInterfaceProcs() { return LoadInterface(Interface("RDXGraphicGroupInterface")); }
inline void** GetGlobalRDXNewGraphicIteratorInterfaceProcs() {
    return LoadInterface(Interface("RDXNewGraphicIteratorInterface"));
}
inline void** GetGlobalRDXGraphicIteratorInterfaceProcs() {
    return LoadInterface(Interface("RDXGraphicIteratorInterface"));
}
}  // namespace QOB_T_MT
