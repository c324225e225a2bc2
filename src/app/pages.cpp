#include "app/pages.h"

namespace qm {

namespace {

std::vector<Page>& all_pages() {
  static std::vector<Page> all;
  return all;
}

}  // namespace

AddPages::AddPages(std::initializer_list<Page> pages) { all_pages().insert(all_pages().end(), pages); }

const std::vector<Page>& pages() { return all_pages(); }

const Page* page_named(std::string_view name) {
  for (const Page& page : pages())
    if (page.name == name) return &page;
  return nullptr;
}

}  // namespace qm
