#pragma once

#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/encoding/EncoderHost/Footage.h"
#include "platform/encoding/RWTBatch/Types.h"
#include "platform/media/ShortNames.h"
#include "platform/toolkit/ShortNames.h"

namespace RWT::Frontend {

// Lets the user say how the pictures of these sources are to be read: at another frame rate, with pixels of another
// shape, in another order of fields, without their alpha channel. OK gives it to all of them at once; there is no undo.
void DoInterpretFootageDialog(UI_Node* parent, std::vector<RWTBatch::IBatchItemGroupRef>& groups);

// "25 fps, D1/DV PAL (1.0940), Upper Field First": what the user has said of a source. Empty: nothing of the kind.
UTF16String SummarizeInterpretation(EncoderHost::FootageOverrideSettings const& footage);
// Empty for a number that is no field order.
UTF16String CreateVideoFieldTypeString(FieldType const& fields);
bool EpsilonCompare(double a, double b, double epsilon);

}  // namespace RWT::Frontend
