#pragma once

namespace devices {

int limitedTimeout(int milliseconds);  // how long to wait for an answer; at most what setMaxTimeout() allows

// Limits how long a Channel waits for an answer; 0: no limit. For tests that meet a silent register a thousand times.
void setMaxTimeout(int milliseconds);

}  // namespace devices
