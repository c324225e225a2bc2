// What the program can show by name: the game's screens and the pages for developers.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "scene/control.h"

namespace qm {

struct Page {
  const char* name;
  const char* help;
  std::function<std::unique_ptr<Control>()> make;
  double settle = 0.5;  // game seconds until a picture of it is taken
};
const std::vector<Page>& pages();
const Page* page_named(std::string_view name);

}  // namespace qm
