#pragma once

namespace devices {

// Cuts every wait for an answer; 0 lifts it. For tests that meet a silent register a thousand times.
void setLongestWait(int milliseconds);

}  // namespace devices
