#pragma once

namespace ML {
// Looks for devices that decode, on a worker.
void InitializeTransmitHost();
// No picture is read any more when it returns.
void TerminateTransmitHost();
}  // namespace ML
