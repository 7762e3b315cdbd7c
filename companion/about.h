#pragma once

namespace companion {

// What a tool's box about itself shows, besides version and company. Each tool has its own spacing.
struct About {
  const char* title;
  const char* heading;
  const char* beforeNumber = "";  // put in front of each number of the version
};
void showAbout(const About& about);

}  // namespace companion
