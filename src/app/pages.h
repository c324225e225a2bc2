// What the program can show by name: the game's screens in telling states, and pages for developers. A file of pages
// adds them itself:
//
//   const AddPages SEAL_PAGES{
//       {"seals", "three seals, one of them broken", make_seals_page, 1},
//   };
#pragma once

#include <initializer_list>
#include <memory>
#include <string_view>
#include <vector>

#include "scene/control.h"

namespace qm {

struct Page {
  const char* name;
  const char* help;
  std::unique_ptr<Control> (*make)();
  double settle = 0.5;  // game seconds until a picture of it is taken
};
struct AddPages {
  AddPages(std::initializer_list<Page> pages);
};
const std::vector<Page>& pages();
const Page* page_named(std::string_view name);

}  // namespace qm
