/*
 * Turns a key and a builder into a picture that is drawn once in a viewport and then shared.
 * acquire() counts a reference, finds or frees a viewport and puts the key in a queue sorted by
 * priority; update() takes keys from its front and _draw() runs their builders. Each queued key
 * must have an entry in _faces, because _queue_up() looks up priorities without a check. The
 * static functions below come in pairs, and a key has to name whatever its builder draws
 * differently, or two different faces would share one picture.
 */
#include "ui/table/card_face_renderer.h"

#include <algorithm>

#include "base/text.h"
#include "ui/battle/hand_drawing.h"
#include "ui/cards/card_skins.h"
#include "ui/cards/card_view.h"
#include "ui/cards/keyword_layers.h"
#include "ui/table/board3d_layout.h"
#include "ui/table/quality3d.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

// A builder's result is adopted by one of these, so face_root() has to look one level below it.
struct Sheet : Control, TouchCard {  // its texts aren't enlarged for touch
  void set_draggable(bool) override {}
};

}  // namespace

CardFaceRenderer::CardFaceRenderer() {
  // The profile's pool is capped: 40 would give 32 viewports, 20 stays 20.
  const QualityProfile& quality = Quality3D::profile();
  name = "Faces";
  _most = std::min(quality.pool, MAX_VIEWPORTS);
  _per_frame = quality.per_frame;
  _scale = static_cast<float>(quality.face_scale);
}

// ----- Showing faces

TextureRef CardFaceRenderer::acquire(const std::string& key, Builder build, int priority) {
  // Ticks count requests, not time. The first is 1, so 0 stays free for _free_stage() to rank
  // faces that were never drawn.
  ++_tick;
  if (const auto found = _faces.find(key); found != _faces.end()) {
    Face& face = found->second;
    ++face.refs, face.used = _tick, ++_counts.hits;
    // An undrawn face is missing from the queue when its turn came while nobody held it: _draw()
    // skipped it. It is queued again with the new builder. A face that still waits keeps its first
    // builder and priority.
    if (!face.drawn && std::find(_queue.begin(), _queue.end(), key) == _queue.end()) {
      face.build = std::move(build);
      _queue_up(key, face, priority);
    }
    return face.stage->texture();
  }
  Viewport* stage = _free_stage();
  // No entry is made on overflow, so a later request with this key starts afresh.
  if (!stage) return ++_counts.overflows, nullptr;
  Face& face = _faces[key] = {.stage = stage, .used = _tick, .made = _tick, .build = std::move(build), .priority = 0};
  _queue_up(key, face, priority);
  ++_counts.renders;
  return stage->texture();
}

// The face keeps its viewport and picture at zero references, so the next acquire() is a hit.
// Surplus calls stop at zero.
void CardFaceRenderer::release(const std::string& key) {
  if (const auto found = _faces.find(key); found != _faces.end())
    found->second.refs = std::max(found->second.refs - 1, 0);
}

// False for an unknown key too; has_face() tells the two cases apart.
bool CardFaceRenderer::is_pending(const std::string& key) const {
  const auto found = _faces.find(key);
  return found != _faces.end() && !found->second.drawn;
}

// A new stage, or that of the unused face that was shown longest ago. Faces that were never drawn go first.
Viewport* CardFaceRenderer::_free_stage() {
  if (viewport_count() < _most) {
    // Rendered at FACE_SIZE times the scale but laid out in FACE_SIZE, so builders needn't know
    // the quality. It draws only when draw_once() asks for it.
    auto& stage = add<Viewport>(FACE_SIZE * _scale, FACE_SIZE);
    stage.set_update(Viewport::Update::never);
    stage.mipmaps = true;
    _stages.push_back(&stage);
    return &stage;
  }
  // Pairs compare by their first part, then by the second. An undrawn face made at tick 9 gives
  // (0, 9) and goes before a drawn one last used at tick 5, which gives (5, ...).
  const auto age = [](const Face& face) { return std::pair(face.drawn ? face.used : 0, face.made); };
  auto oldest = _faces.end();
  // Only faces without references qualify: the texture belongs to the viewport, so a holder would
  // suddenly see another face.
  for (auto face = _faces.begin(); face != _faces.end(); ++face)
    if (face->second.refs == 0 && (oldest == _faces.end() || age(face->second) < age(oldest->second))) oldest = face;
  if (oldest == _faces.end()) return nullptr;
  Viewport* stage = oldest->second.stage;
  // The key leaves the queue before its face goes, both because _queue_up() relies on finding a
  // face for each queued key and because the key string lives in the entry that is erased next.
  std::erase(_queue, oldest->first);
  _faces.erase(oldest);
  ++_counts.recycled;
  return stage;
}

// ----- Drawing them

void CardFaceRenderer::_queue_up(const std::string& key, Face& face, int priority) {
  face.priority = priority;
  // Goes in before the first key with a higher number, so equal priorities keep their order: a new
  // 1 in 0, 1, 1, 2 lands just before the 2.
  const auto later = std::find_if(_queue.begin(), _queue.end(), [&](const std::string& other) {
    return _faces.find(other)->second.priority > priority;
  });
  _queue.insert(later, key);
  _counts.max_queue = std::max(_counts.max_queue, static_cast<int>(_queue.size()));
  updates(true);
}

void CardFaceRenderer::update(double) {
  int left = _per_frame;
  while (left > 0 && !_queue.empty()) {
    const std::string key = _queue.front();
    _queue.erase(_queue.begin());
    // _draw() returns true as 1 and false as 0, so skipped faces don't use up the frame's share.
    left -= _draw(key);
  }
  // Tested after the drawing, since a handler of face_drawn may have queued more. _queue_up()
  // switches updates on again.
  if (_queue.empty()) updates(false);
}

bool CardFaceRenderer::_draw(const std::string& key) {
  const auto found = _faces.find(key);
  // A face without references keeps its builder and stays undrawn; that saves work for a card that
  // has already left.
  if (found == _faces.end() || found->second.drawn || found->second.refs == 0) return false;
  Face& face = found->second;
  if (!_theme) _theme = UITheme::make();
  Control& root = face.stage->root();
  // A recycled viewport still holds the controls of its former face.
  root.clear();
  auto& holder = root.add<Sheet>();
  holder.pointer = Pointer::ignore;
  holder.set_size(FACE_SIZE);
  holder.set_theme(_theme);
  // The builder is moved out of the face, so what it captured is let go after this one use.
  holder.adopt(std::exchange(face.build, nullptr)());
  face.stage->draw_once();
  // Set before the signal, so that handlers no longer see the face as pending.
  face.drawn = true;
  ++_counts.draws;
  const std::string drawn = key;
  face_drawn(drawn);
  return true;
}

Control* CardFaceRenderer::face_root(const std::string& key) {
  const auto found = _faces.find(key);
  if (found == _faces.end()) return nullptr;
  if (!found->second.drawn) {
    std::erase(_queue, key);
    _draw(key);
  }
  const auto& holders = found->second.stage->root().children();
  return holders.empty() || holders[0]->children().empty() ? nullptr : holders[0]->children()[0]->as_control();
}

// Ignores the share for each frame. Updates stay on until the next update() finds the queue empty.
void CardFaceRenderer::flush() {
  while (!_queue.empty()) {
    const std::string key = _queue.front();
    _queue.erase(_queue.begin());
    _draw(key);
  }
}

int CardFaceRenderer::referenced_count() const {
  return static_cast<int>(
      std::count_if(_faces.begin(), _faces.end(), [](const auto& face) { return face.second.refs > 0; }));
}

size_t CardFaceRenderer::texture_bytes() const {
  // Four bytes for each pixel of the full-size level; mipmaps aren't counted.
  const Vec2 pixels = FACE_SIZE * _scale;
  return _stages.size() * static_cast<size_t>(pixels.x) * static_cast<size_t>(pixels.y) * 4;
}

// ----- What they show

namespace {

// Cards without an id are told apart by their name; no card gives an empty part in the key.
std::string name_of(CardRef card) { return !card ? std::string() : card->id.empty() ? card->name : card->id; }

// A hand card's own proportions, in the middle of a slot's face.
std::unique_ptr<Control> in_hand_holder(std::unique_ptr<Control> content) {
  constexpr float SCALE = Board3DLayout::HAND_FACE_SCALE * CardFaceRenderer::QM_INSET;
  auto holder = std::make_unique<Control>();
  holder->pointer = Pointer::ignore;
  holder->set_size(CardFaceRenderer::FACE_SIZE);
  Control& card = holder->adopt(std::move(content));
  card.set_size(CardView::SIZE);
  // With the pivot in the top left corner, scaling leaves that corner in place, which the centring
  // below counts on.
  card.set_pivot({});
  card.set_scale({SCALE, SCALE});
  card.set_position((CardFaceRenderer::FACE_SIZE - CardView::SIZE * SCALE) / 2);
  return holder;
}

}  // namespace

std::string CardFaceRenderer::slot_key(const SlotFaceArgs& args) {
  // The unit's own card wins over the placed one.
  const CardRef card = args.unit ? args.unit->def : args.placed;
  if (!card || card->empty()) return {};
  return "s|" + SlotView::face_signature(args) + "|" + CardSkins::variant_for(card);
}

CardFaceRenderer::Builder CardFaceRenderer::build_slot(const SlotFaceArgs& args) {
  // The arguments are captured by value, as the builder may run frames later.
  return [args]() -> std::unique_ptr<Control> {
    auto slot = std::make_unique<SlotView>();
    slot->overlay_only = true;
    slot->is_own = args.own, slot->layout = args.layout, slot->slot_index = args.slot;
    slot->set_size(FACE_SIZE);
    SlotShow show = args;
    show.hidden = false;
    slot->render(show);
    return slot;
  };
}

// build_back() takes no kind, so two kinds with the same back and tint are two faces with a
// viewport each.
std::string CardFaceRenderer::back_key(const std::string& back_id, const std::string& kind, Color tint) {
  return "b|" + back_id + "|" + kind + "|" + tint.to_hex();
}

CardFaceRenderer::Builder CardFaceRenderer::build_back(const std::string& back_id, Color tint) {
  return [back_id, tint]() -> std::unique_ptr<Control> {
    // Half of what the inset leaves free: an inset of 0.9 would give 0.05 on each side.
    constexpr float MARGIN = (1 - QM_INSET) / 2;
    auto holder = std::make_unique<Control>();
    holder->pointer = Pointer::ignore;
    holder->set_size(FACE_SIZE);
    Control& back = holder->adopt(CardView::back(back_id, tint));
    back.set_minimum({});
    back.set_rect({FACE_SIZE * MARGIN, FACE_SIZE * QM_INSET});
    return holder;
  };
}

// Stats that aren't set fall back to the card's printed ones, so a unit shown with 2 attack and a
// card that has 2 share a key.
std::string CardFaceRenderer::unit_key(CardRef card, const ShownStats& stats, CardRef module) {
  return fill("u|%s|%d,%d,%d|%s|%s",
              {name_of(card), stats.atk.value_or(card ? card->attack : 0), stats.hp.value_or(card ? card->health : 0),
               stats.shield, name_of(module), CardSkins::variant_for(card)});
}
std::string CardFaceRenderer::hand_back_key(const std::string& back_id, Color tint) {
  return "hb|" + back_id + "|" + tint.to_hex();
}

CardFaceRenderer::Builder CardFaceRenderer::build_hand_back(const std::string& back_id, Color tint) {
  return [back_id, tint] { return in_hand_holder(CardView::back(back_id, tint)); };
}

HandNotes HandNotes::of(CardRef card, bool text_face, int missing_essence) {
  HandNotes notes{"", text_face, missing_essence};
  // Each id is followed by a space, so the ids can't run together in the key.
  for (const KeywordEffect& look : KeywordLayers::of_card(card, text_face)) notes.keywords += look.id + " ";
  return notes;
}

std::string CardFaceRenderer::hand_overlay_key(CardRef card, CardRef module, const HandNotes& notes) {
  const std::string key = "ho|" + (card ? card->name : std::string()) + "|" + name_of(module);
  // Without notes the text face and the art face share one overlay. With the keyword "guard" on
  // the text face, a card named Fox without a module gives "ho|Fox||guard |1|0".
  return notes.empty() ? key : fill("%s|%s|%d|%d", {key, notes.keywords, notes.text_face, notes.missing_essence});
}

CardFaceRenderer::Builder CardFaceRenderer::build_hand_overlay(CardRef card, CardRef module, const HandNotes& notes) {
  return [card, module, notes] {
    auto parts = std::make_unique<Control>();
    parts->set_size(CardView::SIZE);
    const auto cover = [&parts](std::unique_ptr<Control> part) -> Control& {
      Control& added = parts->adopt(std::move(part));
      added.cover();
      return added;
    };
    if (!notes.keywords.empty()) {
      auto& keywords = static_cast<KeywordLayer&>(cover(KeywordLayers::make()));
      // The face is drawn a single time, so moving keywords would freeze at a chance moment.
      keywords.set_motion(false);
      keywords.set_looks(KeywordLayers::of_card(card, notes.text_face));
      KeywordLayers::fit(keywords, card);
    }
    auto& medallions = static_cast<CardFaceLab&>(cover(std::make_unique<CardFaceLab>()));
    medallions.setup(card, false, {.draw_card = false, .module = module});
    if (notes.missing_essence > 0)
      cover(std::make_unique<Column>()).adopt(HandDrawing::essence_notice(notes.missing_essence));
    return in_hand_holder(std::move(parts));
  };
}

Rect CardFaceRenderer::hand_uv() {
  // QM_INSET is left out on purpose of the sum: the part shown includes the margin around the
  // card. A width of 0.7 would start at 0.15.
  constexpr float WIDTH = CardView::SIZE.x * Board3DLayout::HAND_FACE_SCALE / FACE_SIZE.x;
  return {{(1 - WIDTH) / 2, 0}, {WIDTH, 1}};
}

Vec2 CardFaceRenderer::hand_card_size(float width) { return {width, width * CardView::SIZE.y / CardView::SIZE.x}; }

}  // namespace qm
