/*
 * Builds the markup of a card's tooltip in two parts. bbcode gives the printed card with its
 * rules, flavor of payment and explained terms; stats_bbcode gives what differs on the board, with
 * its own leading blank line so that it can simply be appended.
 */
#include "ui/cards/card_tooltip.h"

#include "base/json.h"
#include "base/text.h"
#include "core/i18n.h"
#include "core/texts/effect_text.h"
#include "core/texts/explain.h"
#include "core/texts/text_colors.h"
#include "ui/cards/card_skins.h"

namespace qm {

// Name and card text are escaped because they are plain text, while the rules already carry markup
// and go in as they are.
std::string CardTooltip::bbcode(CardRef card, bool can_pay, bool with_terms) {
  const std::string name = escape_markup(I18n::card_name(card->name)), kind = EffectText::kind_line(card);
  const std::string rules = EffectText::bbcode(EffectText::lines_for(card));  // may be empty, and then gets no line
  const bool costless = CardSkins::is_costless(card) || (card->raw && get_bool(*card->raw, "permanent"));
  // Empty rules leave line breaks at the end, which the loop below removes before more is added.
  std::string text = costless ? "[b]" + name + "[/b]\n" + kind + "\n" + rules
                              : tr("card_view.s_n_mana_s_s", name, card->cost, kind, rules);
  while (ends_with(text, "\n")) text.pop_back();
  if (card->raw) text += "\n\n" + TextColors::span(TextColors::MUTED_HEX, escape_markup(I18n::card_text(*card->raw)));
  if (!can_pay) text += "\n" + tr("card_view.not_enough_mana");
  if (with_terms)
    if (const std::string terms = Explain::definitions_bbcode(Explain::keys_for_card(card)); !terms.empty())
      text += "\n\n" + terms;
  return text;
}

std::string CardTooltip::stats_bbcode(CardRef card, const ShownStats& stats) {
  // A value that is not set counts as printed and so adds nothing. A unit printed 3/4 and shown
  // with attack 5 gets one part for attack and none for health.
  if (!card->is_unit() || stats.empty()) return {};
  std::vector<std::string> parts;
  const auto compare = [&](int shown, int printed, const char* key) {
    if (shown != printed)
      parts.push_back(TextColors::stat_bbcode(tr(key, shown, printed), TextColors::stat_tone(shown, printed)));
  };
  compare(stats.atk.value_or(card->attack), card->attack, "card_view.atk_was");
  compare(stats.hp.value_or(card->health), card->health, "card_view.hp_was");
  if (stats.shield > 0) parts.push_back(TextColors::tag("shield", tr("card_view.shield_n", stats.shield)));
  return parts.empty() ? std::string() : "\n\n[b]" + tr("card_view.on_board") + "[/b]  " + join(parts, "  ·  ");
}

}  // namespace qm
