#pragma once

namespace devices {

int patient(int milliseconds);  // so long is an answer waited for

// Cuts every wait for an answer; 0 lifts it. For tests that meet a silent register a thousand times.
void setLongestWait(int milliseconds);

}  // namespace devices
