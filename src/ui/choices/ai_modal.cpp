/*
 * Puts the choices for a computer opponent and a start button into a dialog; open() must refresh
 * the chooser first, since its constructor leaves the deck and choices unfilled.
 */
#include "ui/choices/ai_modal.h"

#include "core/i18n.h"
#include "ui/choices/ai_setup.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

AIModal::AIModal() : Modal({.least = {640, 0}, .cancel = Cancel::first}) {
  name = "AIModal";
  add_head(tr("ai.setup_title"));
  chooser = &content->add<AISetup>();
  start_button = &content->adopt(UITheme::button(tr("ai.start"), UITheme::BUTTON_PRIMARY, [this] {
    hide();
    started();
  }));
  start_button->set_minimum({0, 60});
  start_button->override_font_size("font_size", 26);
}

void AIModal::open() {
  chooser->refresh();
  open_view();
}

}  // namespace qm
