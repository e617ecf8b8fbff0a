#pragma once

namespace ML {
// Looks for devices that decode, on a worker.
void InitializeTransmitHost();
// No picture is begun any more. Those that are being read have a second to end.
void TerminateTransmitHost();
}  // namespace ML
