/*
 * Adds up the copies above each deck limit and what they would bring, then shows that sum with a
 * cancel and a confirm button. It converts nothing itself: confirming closes the question and
 * calls the function it was given. The sum is taken once, while the question is built, so it
 * doesn't follow later changes.
 */
#include "ui/collection/convert_question.h"

#include "core/i18n.h"
#include "core/player/economy.h"
#include "core/player/progression_data.h"
#include "ui/toolkit/text_line.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

ConvertQuestion::Extras ConvertQuestion::preview() {
  Extras extras;
  for (const std::string& item : ProgressionData::published_items()) {
    if (ProgressionData::is_free(item)) continue;
    // With 5 copies and a limit of 3 there are 2 extra; at a rate of 20 for that rarity they add
    // 40 dust.
    const int extra = Economy::copies(item) - ProgressionData::deck_limit(item);
    if (extra <= 0) continue;
    extras.cards += extra;
    extras.dust += extra * get_int(ProgressionData::config("convert"), ProgressionData::rarity_of(item));
  }
  return extras;
}

ConvertQuestion::ConvertQuestion(std::function<void()> confirmed)
    : Modal({.least = {TouchKit::scaled(560), 0},
             .margin = 24,
             .dark = 0.75f,
             .beside = false,
             .cancel = Cancel::first}) {
  name = "ConvertConfirm";
  content->adopt(
      UITheme::title_label(tr("collection.convert_title"), static_cast<float>(UITheme::SECTION_TITLE_SIZE) + 6));
  const Extras extras = preview();
  add_line(*content, tr("collection.convert_about"), 18, UITheme::TEXT, {.wrap = true});
  if (extras.cards > 0)
    add_line(*content, tr("collection.convert_preview_n_n", extras.cards, extras.dust), 18, UITheme::ACCENT,
             {.wrap = true});
  else
    add_line(*content, tr("collection.convert_nothing"), 18, UITheme::MUTED, {.wrap = true});

  auto& row = content->add<Row>(12.0f);
  row.set_align(Align::end);
  _cancel = &row.adopt(UITheme::button(tr("account.cancel"), UITheme::BUTTON_GHOST, [this] { close_view(); }));
  _cancel->name = "Cancel";
  _confirm = &row.adopt(UITheme::button(tr("collection.convert_confirm"), UITheme::BUTTON_PRIMARY,
                                        [this, confirmed = std::move(confirmed)] {
                                          close_view();
                                          confirmed();
                                        }));
  _confirm->name = "ConfirmConvert";
  _confirm->ignore_double_presses();
  // Stays disabled with nothing to convert, for guests, and where Economy sets no limits.
  _confirm->set_disabled(extras.cards <= 0 || !Economy::signed_member() || !Economy::limited());
  // Freed later rather than at once, because the confirm button's handler is still running inside
  // this object when it closes the view.
  closed.connect([this] { free_later(); });
}

// A disabled confirm button is no use as a start, so the focus goes to cancel.
Control* ConvertQuestion::first_focus() { return _confirm->disabled() ? _cancel : _confirm; }

}  // namespace qm
