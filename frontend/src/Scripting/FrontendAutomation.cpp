/*
 * Three definitions are handed to the script system while the static objects are built, so no
 * other code has to call anything here. The first offers an automatic object whose type is given
 * by name, and the third describes that type and holds the function that creates it. The second
 * publishes the event that such an object sends when a source has come into the queue.
 */
#include "frontend/src/Scripting/FrontendAutomation.h"

#include "frontend/src/Scripting/VolantaFrontendObject.h"
#include "platform/services/qelscripting/Definitions.h"

// What scripts find without asking for it: the object FrontendAutomation, and the names of its events.
namespace RWT::Frontend {
namespace {
using namespace qelscripting;

// The type is only a string here. It must stay equal to the name of the class definition below, or
// the automatic object refers to a type that isn't defined.
ScriptObjectDefinitionRegistrar const sFrontendAutomationReg({"FrontendAutomation",
                                                              {},
                                                              kComponent,
                                                              {{"FrontendAutomation",
                                                                kAutoObject,
                                                                "VolantaFrontendObject",
                                                                {},
                                                                {},
                                                                "An scripting interface to the frontend and batch",
                                                                {},
                                                                {}}},
                                                              {}});

// The constant's name and its value are the same string, the one that OnInsertItemGroup sends.
// Both come from the shared header, so the script's name and the sent name can't drift apart.
ScriptObjectDefinitionRegistrar const sFrontendEvent(
    {kRWTFrontendEvent,
     "An event to inform of batch item import completion",
     kEventTarget,
     {{kEventType_OnAddItemToBatchComplete,
       kConstant,
       "string",
       {},
       kEventType_OnAddItemToBatchComplete,
       {},
       "Notify when the batch item has been completely imported and created",
       {}}},
     {}});

// Argument names go by position and needn't match the C++ ones: "compPath" is the projectPath of
// AddCompToBatch. The lambda at the end makes a new object on each call.
ScriptObjectDefinitionRegistrar const sVolantaFrontendObject(
    {"VolantaFrontendObject",
     "Scripting methods to the frontend",
     kEventTarget,
     {Method("addItemToBatch", &VolantaFrontendObject::AddItemToBatch, {"sourcPath"},
             "Add a media source to the batch"),
      Method("addFileSequenceToBatch", &VolantaFrontendObject::AddFileSequenceToBatch,
             {"containingFolder", "firstFile"}, "Add an image sequence to the batch"),
      Method("addCompToBatch", &VolantaFrontendObject::AddCompToBatch, {"compPath", "preset", "outputPath"},
             "Add first comp in an marrowgate project to the batch"),
      Method("addXMLToBatch", &VolantaFrontendObject::AddXMLToBatch, {"xmlPath", "preset", "outputPath"},
             "Add the sequences of an exchange project to the batch"),
      Method("stopBatch", &VolantaFrontendObject::StopBatch, {}, "Stop the batch")},
     [] { return Ptr<Trivane::LiveObject>(new VolantaFrontendObject); }});
}  // namespace
}  // namespace RWT::Frontend
