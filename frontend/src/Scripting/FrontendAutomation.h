#pragma once

namespace RWT::Frontend {
// Names that scripts use.
inline constexpr char const* kRWTFrontendEvent = "RWTFrontendEvent";
inline constexpr char const* kEventType_OnAddItemToBatchComplete = "onItemAddedToBatch";
}  // namespace RWT::Frontend
