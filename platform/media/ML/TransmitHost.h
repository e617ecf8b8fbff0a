#pragma once

namespace ML {
// looks for devices on a worker
void InitializeTransmitHost();
// no picture is read any more when it returns
void TerminateTransmitHost();
}  // namespace ML
