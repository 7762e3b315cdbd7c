#pragma once

namespace companion {

// What a tool's About box shows, besides version and company. The texts contain their own blanks, because the spacing
// differs from tool to tool.
struct About {
  const char* title;
  const char* heading;
  const char* numberPrefix = "";  // put in front of each number of the version
};
void showAbout(const About& about);

}  // namespace companion
