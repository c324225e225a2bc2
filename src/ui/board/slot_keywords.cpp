// Keeps the layer of keyword effects over a slot's card in step with what the slot shows.

#include <algorithm>

#include "core/presentation/keyword_looks.h"
#include "ui/board/slot_parts.h"
#include "ui/cards/keyword_layers.h"
#include "ui/cards/moon_mark.h"

namespace qm {

namespace {

bool breaks(std::string_view id) { return traits_of(known_word(id, Keyword::none)).shatters; }

}  // namespace

void SlotView::_sync_keywords() {
  Parts& parts = *_parts;
  KeywordLayer& layer = *parts.keywords;
  const Content& now = parts.content;
  const CardRef card = now.face.card;
  std::vector<KeywordEffect> looks;
  if (now.state == SlotState::unit) {
    looks = KeywordLayers::effects_of(KeywordLooks::for_unit(*_args.unit));
    for (KeywordEffect& moon : MoonMark::looks_for(card)) looks.push_back(std::move(moon));
  } else if (now.state == SlotState::placed) {
    looks = KeywordLayers::effects_of(KeywordLooks::for_keywords(card->keywords));
  }
  const NameId owner = card->empty() ? 0 : card->name_id;
  if (owner && owner != parts.keywords_of) parts.gained.clear();
  if (owner)
    for (const auto& [id, look] : parts.gained) looks.push_back(look);
  layer.set_alpha(now.state == SlotState::unit ? 1 : PLACED_ALPHA);

  if (owner && owner == parts.keywords_of)
    for (const std::string& id : layer.shown_ids()) {
      const bool stays =
          std::any_of(looks.begin(), looks.end(), [&](const KeywordEffect& look) { return look.id == id; });
      if (stays || !(breaks(id) || layer.has_lost_moment(id))) continue;
      SlotEvent event;
      event.kind = SlotEvent::Kind::keyword_break;
      event.id = id;
      view_event(event);
      layer.shatter(id);
    }
  parts.keywords_of = owner;
  layer.set_looks(std::move(looks));
  _fit_keywords();
}

void SlotView::_fit_keywords() {
  const CardRef card = _parts->content.face.card;
  _parts->keywords->set_visible(!card->empty());
  if (!card->empty()) KeywordLayers::fit(*_parts->keywords, card, _parts->face.get());
}

bool SlotView::play_gain(std::string_view id, std::string_view moment) {
  const KeywordLook look = KeywordLooks::gain(id);
  if (look.id.empty() || _parts->content.face.card->empty()) return false;
  const bool plays = look.layers.empty()
                         ? moment == KeywordLooks::GAIN_MOMENT
                         : std::any_of(look.layers.begin(), look.layers.end(),
                                       [&](const KeywordLookLayer& layer) { return layer.when == moment; });
  if (!plays) return false;
  _parts->gained[look.id] = KeywordLayers::effect_of(look);
  _sync_keywords();
  _parts->keywords->flash(id, KeywordLooks::GAIN_SECONDS, moment);
  SlotEvent event;
  event.kind = SlotEvent::Kind::keyword;
  event.id = id, event.moment = moment;
  view_event(event);
  return true;
}

void SlotView::keyword_acts(const std::vector<std::string_view>& ids) {
  const std::vector<std::string> shown = _parts->keywords->shown_ids();
  for (std::string_view id : ids) {
    if (std::find(shown.begin(), shown.end(), id) == shown.end()) continue;
    SlotEvent event;
    event.kind = SlotEvent::Kind::keyword;
    event.id = id;
    view_event(event);
    _parts->keywords->flash(id);
  }
}

}  // namespace qm
