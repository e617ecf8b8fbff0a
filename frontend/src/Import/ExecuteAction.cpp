/*
 * Checks the arguments, then hands the action to the executor together with a property map that
 * names it. An empty description is let through, an empty ID is not.
 */
#include "frontend/src/Import/ExecuteAction.h"

#include "platform/core/qelcore/Error.h"

namespace RWT::Frontend {

Result ExecuteAction(Ref<BE::IExecutor> inExecutor, Ref<BE::IAction> inAction, UTF16String const& inActionID,
                     UTF16String const& description) {
    using qelcore::config::Require;
    Require(inExecutor, "inExecutor != NULL");
    Require(inAction, "inAction != NULL");
    Require(!inActionID.empty(), "!inActionID.empty()");
    // A new map for each call, so no names carry over.
    Ref<BE::IProperties> const properties = BE::CreatePropertyMap();
    properties->SetValue(kPropertyKey_ActionID, inActionID);
    properties->SetValue(kPropertyKey_TextDescription, description);
    return inExecutor->Execute(inAction, properties);
}

}  // namespace RWT::Frontend
