#include "app/pages.h"

#include "app/gallery_page.h"
#include "app/nav_page.h"
#include "app/stage_page.h"

namespace qm {

const std::vector<Page>& pages() {
  static const std::vector<Page> PAGES = {
      {"stage", "every container, widget, style, shader and animation of the stage", make_stage_page},
      {"gallery", "buttons, frames, fields, badges and titles as the game wears them", make_gallery_page, 1.5},
      {"nav", "two screens and a modal, to try with mouse, keys and gamepad", make_nav_page},
      {"nav-modal", "the same with the modal open", make_nav_modal_page},
      {"nav-change", "the same on the way from one screen to the other", make_nav_change_page, 0.2},
  };
  return PAGES;
}

const Page* page_named(std::string_view name) {
  for (const Page& page : pages())
    if (page.name == name) return &page;
  return nullptr;
}

}  // namespace qm
