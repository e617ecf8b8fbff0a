#pragma once

#include "platform/core/ShortNames.h"
#include "platform/media/BE/Backend.h"

namespace RWT::Frontend {

inline ImmutableString const kPropertyKey_ActionID{"RWT.Frontend.ActionID"};
inline ImmutableString const kPropertyKey_TextDescription{"RWT.Frontend.Description"};

// Tells the executor what the action is called. The result is the executor's.
Result ExecuteAction(Ref<BE::IExecutor> inExecutor, Ref<BE::IAction> inAction, UTF16String const& inActionID,
                     UTF16String const& description);

}  // namespace RWT::Frontend
