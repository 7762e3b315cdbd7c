#pragma once

namespace companion {

// The box that names a tool, its version and the company. Each tool has its own spacing.
struct About {
  const char* title;
  const char* heading;
  const char* beforeNumber = "";  // each of the version's three
};
void showAbout(const About& about);

}  // namespace companion
