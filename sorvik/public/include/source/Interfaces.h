#pragma once

#include "sorvik/public/include/source/Client.h"

// The functions of an interface, in the order in which it names them. Null while the process has joined no registry.
namespace QOB_T_MT {
struct InterfaceName {
    consteval InterfaceName(char const* name) : first(FindInterface(name).first) {}
    std::size_t first;
};
inline void** LoadInterface(InterfaceName name) { return LoadInterface(name.first); }

inline void** GetGlobalQOBStreamFactoryInterfaceProcs() {
    return LoadInterface(InterfaceName("QOBStreamFactoryInterface"));
}
inline void** GetGlobalQOBFilterInterfaceProcs() { return LoadInterface(InterfaceName("QOBFilterInterface")); }
inline void** GetGlobalQOBProgressInterfaceProcs() { return LoadInterface(InterfaceName("QOBProgressInterface")); }

inline void** GetGlobalRDXColorProfileInterfaceProcs() {
    return LoadInterface(InterfaceName("RDXColorProfileInterface"));
}
inline void** GetGlobalRDXNewColorProfileInterfaceProcs() {
    return LoadInterface(InterfaceName("RDXNewColorProfileInterface"));
}
inline void** GetGlobalRDXColorSpaceInterfaceProcs() { return LoadInterface(InterfaceName("RDXColorSpaceInterface")); }
inline void** GetGlobalRDXNewColorSpaceInterfaceProcs() {
    return LoadInterface(InterfaceName("RDXNewColorSpaceInterface"));
}
inline void** GetGlobalRDXColorSpaceListInterfaceProcs() {
    return LoadInterface(InterfaceName("RDXColorSpaceListInterface"));
}
inline void** GetGlobalRDXNewColorSpaceListInterfaceProcs() {
    return LoadInterface(InterfaceName("RDXNewColorSpaceListInterface"));
}
inline void** GetGlobalRDXColorConvertInfoInterfaceProcs() {
    return LoadInterface(InterfaceName("RDXColorConvertInfoInterface"));
}
inline void** GetGlobalRDXNewColorConvertInfoInterfaceProcs() {
    return LoadInterface(InterfaceName("RDXNewColorConvertInfoInterface"));
}
inline void** GetGlobalRDXFunctionInterfaceProcs() { return LoadInterface(InterfaceName("RDXFunctionInterface")); }
inline void** GetGlobalRDXNewFunctionInterfaceProcs() {
    return LoadInterface(InterfaceName("RDXNewFunctionInterface"));
}
inline void** GetGlobalRDXFunctionListInterfaceProcs() {
    return LoadInterface(InterfaceName("RDXFunctionListInterface"));
}
inline void** GetGlobalRDXNewFunctionListInterfaceProcs() {
    return LoadInterface(InterfaceName("RDXNewFunctionListInterface"));
}

inline void** GetGlobalRDXPaintInterfaceProcs() { return LoadInterface(InterfaceName("RDXPaintInterface")); }
inline void** GetGlobalRDXNewPaintInterfaceProcs() { return LoadInterface(InterfaceName("RDXNewPaintInterface")); }
inline void** GetGlobalRDXPaintListInterfaceProcs() { return LoadInterface(InterfaceName("RDXPaintListInterface")); }
inline void** GetGlobalRDXNewPaintListInterfaceProcs() {
    return LoadInterface(InterfaceName("RDXNewPaintListInterface"));
}
inline void** GetGlobalRDXPathInterfaceProcs() { return LoadInterface(InterfaceName("RDXPathInterface")); }
inline void** GetGlobalRDXNewPathInterfaceProcs() { return LoadInterface(InterfaceName("RDXNewPathInterface")); }
inline void** GetGlobalRDXNewDictionaryInterfaceProcs() {
    return LoadInterface(InterfaceName("RDXNewDictionaryInterface"));
}
inline void** GetGlobalRDXSharedBezierPathInterfaceProcs() {
    return LoadInterface(InterfaceName("RDXSharedBezierPathInterface"));
}

inline void** GetGlobalRDXGraphicBaseInterfaceProcs() {
    return LoadInterface(InterfaceName("RDXGraphicBaseInterface"));
}
inline void** GetGlobalRDXGraphicInterfaceProcs() { return LoadInterface(InterfaceName("RDXGraphicInterface")); }
inline void** GetGlobalRDXNewGraphicInterfaceProcs() { return LoadInterface(InterfaceName("RDXNewGraphicInterface")); }
inline void** GetGlobalRDXGraphicMetadataInterfaceProcs() {
    return LoadInterface(InterfaceName("RDXGraphicMetadataInterface"));
}
inline void** GetGlobalRDXNewGraphicGroupInterfaceProcs() {
    return LoadInterface(InterfaceName("RDXNewGraphicGroupInterface"));
}
inline void** GetGlobalRDXGraphicGroupInterfaceProcs() {
    return LoadInterface(InterfaceName("RDXGraphicGroupInterface"));
}
inline void** GetGlobalRDXNewGraphicIteratorInterfaceProcs() {
    return LoadInterface(InterfaceName("RDXNewGraphicIteratorInterface"));
}
inline void** GetGlobalRDXGraphicIteratorInterfaceProcs() {
    return LoadInterface(InterfaceName("RDXGraphicIteratorInterface"));
}
}  // namespace QOB_T_MT
