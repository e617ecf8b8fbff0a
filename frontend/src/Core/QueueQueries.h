#pragma once

// What several places want to know of the queue. The engine is asked each time: views come and go.
namespace RWT::Frontend {

// Whether a start would encode something.
bool HasWaitingOutputs();

}  // namespace RWT::Frontend
