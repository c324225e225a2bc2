/*
 * Lets the player view or choose a character and reprisals by touching pictures, with the text of
 * just one of each shown. A touch on an owned one goes to the picker, which holds the loadout; a
 * missing one is only remembered here as viewed. refresh() reads the picker's loadout again, marks
 * one face in each list and rebuilds the parts that show its text. The faces are made once, in the
 * constructor, and their lists must not grow afterwards: callbacks of the rebuilt parts keep
 * references to their elements.
 */
#include "ui/choices/loadout_sheet.h"

#include <algorithm>

#include "core/i18n.h"
#include "core/player/economy.h"
#include "core/player/progression_data.h"
#include "core/texts/effect_text.h"
#include "ui/cards/card_figure.h"
#include "ui/cards/card_halo.h"
#include "ui/cards/card_holder.h"
#include "ui/cards/card_ink.h"
#include "ui/cards/life_stone.h"
#include "ui/choices/loadout_picker.h"
#include "ui/detail/copy_actions.h"
#include "ui/detail/info_parts.h"
#include "ui/detail/item_texts.h"
#include "ui/detail/picker_parts.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

namespace {

constexpr float HERO = 1.1f, CHARACTER = 0.51f, REPRISAL = 0.61f;  // sizes of the cards
constexpr float FACE_GAP = 6, SIDE = 6, HEART = 62;
constexpr Color DIM{0.45f, 0.45f, 0.5f};  // everything behind the large card

}  // namespace

LoadoutSheet::LoadoutSheet(LoadoutPicker& picker) : Column(14), _picker(picker) {
  name = "LoadoutSheet";
  auto& stand = add<Panel>(std::make_shared<EmptyStyle>());
  // The ground picture is made wide enough to cover this panel and can be larger than it, so
  // whatever sticks out is cut off.
  stand.clip = Clip::rect;
  _ground = &stand.add<Control>();
  _ground->pointer = Pointer::ignore;
  _hero = &stand.add<Margin>(Sides(SIDE + 8, 14, SIDE, 14)).add<Row>(24.0f);
  auto& characters = add<Margin>(Sides(SIDE, 0)).add<Flow>(FACE_GAP, FACE_GAP);
  for (const Character& character : Characters::characters())
    _add_face(characters, _characters, Characters::card(character.id), character.id, true);

  _reprisal_part = &add<Column>(12.0f);
  auto& head = _reprisal_part->add<Margin>(Sides(SIDE, 0)).add<Row>(12.0f);
  auto& titles = head.add<Column>(0.0f);
  titles.expand(true, false);
  titles.adopt(UITheme::text_label(tr("loadout.reprisal"), 27, UITheme::TEXT, 800));
  InfoParts::wrapped(titles, tr("loadout.hidden_note"), 18, UITheme::MUTED);
  _per_life = &head.adopt(choice_button(tr("loadout.per_life")));
  _per_life->name = "PerLifePhone";
  _per_life->fit(Fit::fill, Fit::center);
  _per_life->on_toggled.connect([this](bool on) { _picker.set_per_life(on); });
  _lives = &_reprisal_part->add<Margin>(Sides(SIDE, 0)).add<Row>(FACE_GAP);
  _rules = &_reprisal_part->add<Column>(0.0f);
  auto& reprisals = _reprisal_part->add<Margin>(Sides(SIDE, 0)).add<Flow>(FACE_GAP, FACE_GAP);
  for (CardRef card : Characters::reprisal_cards())
    _add_face(reprisals, _reprisals, Characters::playable(card->id), card->id, false);
}

// Adds one picture and the record that _mark later works on. The touch callback copies the id
// because it outlives this call.
void LoadoutSheet::_add_face(Flow& row, Faces& faces, CardRef card, const std::string& id, bool character) {
  auto& holder = row.add<CardHolder>(character ? CHARACTER : REPRISAL);
  CardView& view = holder.show_card(pictured_card(card));
  const auto look = [this, id, character] { _look_at(id, character); };
  when_opened(view, look);
  const std::string item = character ? ProgressionData::character_item(id) : ProgressionData::reprisal_item(id);
  view.name = "Face " + item;
  // It starts as not missing, which matches the plain card just shown, so the first _mark inks it
  // only if it is not owned.
  faces.push_back({id, item, card, &holder, {}, false});
}

// Decides between choosing and viewing. Touching a missing reprisal puts its id in _reprisal, and
// its text shows while the loadout stays as it was; touching an owned one empties _reprisal and
// hands the id to the picker. Ownership is asked anew rather than read from the face, so one
// crafted since the last refresh can be chosen.
void LoadoutSheet::_look_at(const std::string& id, bool character) {
  const bool owned =
      Economy::owns(character ? ProgressionData::character_item(id) : ProgressionData::reprisal_item(id));
  (character ? _character : _reprisal) = owned ? "" : id;
  // A missing one does not reach the picker, so the sheet has to redraw itself here.
  if (!owned) return refresh();
  character ? _picker.choose_character(id) : _picker.choose_reprisal(id);
}

// ---- What it shows ----

void LoadoutSheet::refresh() {
  const Loadout& loadout = _picker.loadout();
  const std::vector<int> lives = Characters::lives_of(loadout.character);
  // The viewed id goes before the chosen one, here and for the reprisals below.
  if (const Face* face = _mark(_characters, _character.empty() ? loadout.character : _character))
    _show_character(*face);
  const size_t slot = static_cast<size_t>(_picker.slot());
  _reprisal_part->set_visible(lives.size() > 1);
  // With a single life there is no reprisal to choose, and the hidden part keeps its old content.
  // The second test guards the index into reprisals further down.
  if (lives.size() < 2 || slot >= loadout.reprisals.size()) return;
  // One for all or one for each makes a difference only from three lives on.
  _per_life->set_visible(lives.size() > 2);
  _per_life->set_disabled(DeckStore::is_preset(_picker.deck()));
  _per_life->set_pressed(loadout.reprisals.size() > 1);
  _show_lives();
  if (const Face* face = _mark(_reprisals, _reprisal.empty() ? loadout.reprisals[slot] : _reprisal))
    _show_reprisal(*face);
}

// Lights the one whose text shows; missing ones are shown as ink.
const LoadoutSheet::Face* LoadoutSheet::_mark(Faces& faces, const std::string& id) const {
  // It stays null if no face has this id; the caller then leaves the text that is showing.
  const Face* speaks = nullptr;
  for (Face& face : faces) {
    const bool lit = face.id == id, missing = !Economy::owns(face.item);
    CardView& card = *face.holder->card();
    // The exchange stores the new state and compares it with the old one, so a card is inked or
    // cleared only when its ownership changes, not at each refresh.
    if (std::exchange(face.missing, missing) != missing)
      ink_card(card, InkedPart::all, InkedSize::list, missing ? 1 : 0);
    // A lit face that already has its halo keeps it, so repeated refreshes do not stack halos.
    if (lit && !face.halo) {
      auto& halo = card.add<CardHalo>(*card.frame(), UITheme::ACCENT);
      // As the first child it lies behind the rest of the card.
      halo.move_to(0);
      face.halo = halo;
    } else if (!lit && face.halo) {
      face.halo->free_later();
      face.halo = nullptr;
    }
    if (lit) speaks = &face;
  }
  return speaks;
}

// Rebuilds the dimmed ground and the large card with its title, lives and actions from nothing, so
// no part can be left from the character shown before.
void LoadoutSheet::_show_character(const Face& face) {
  _ground->clear();
  auto& land = _ground->add<CardFigure>(face.card, CardFigure::Layer::ground);
  land.tint = DIM;
  // The connection is tied to the figure, because the lambda refers to it and the next call
  // replaces it. The larger of the two widths makes the figure cover the ground in both
  // directions, whether that is wide or high.
  _ground->on_resized.connect(
      land, [this, &land] { land.set_width(std::max(_ground->size().x, _ground->size().y / CardFigure::RATIO)); });
  // A width to begin with, used until the ground changes its size.
  land.set_width(TouchKit::PHONE_SIDE);
  _hero->clear();
  auto& holder = _hero->add<CardHolder>(HERO);
  holder.fit(Fit::fill, Fit::center);
  CardView& card = holder.show_card(pictured_card(face.card));
  if (face.missing) ink_card(card);
  // The reference stays good after this call because the face belongs to the sheet's own list, not
  // to the parts being rebuilt.
  when_opened(card, [this, &face] { _picker.inspect_asked(face.card, face.item); });
  auto& lines = _hero->add<Column>(8.0f);
  lines.expand(true, false);
  lines.set_align(Align::center);
  Label& title = lines.adopt(UITheme::title_label(I18n::card_name(face.card->name), 32));
  title.name = "ChosenCharacter";
  title.set_wrap(Wrap::words);
  title.set_align(Align::begin);
  const std::vector<int> lives = Characters::lives_of(face.id);
  auto& hearts = lines.add<Flow>(6.0f, 6.0f);
  for (const int life : lives) hearts.add<LifeStone>(life, HEART).set_minimum({HEART, HEART});
  _add_actions(lines.add<Row>(FACE_GAP), face);
}

void LoadoutSheet::_show_reprisal(const Face& face) {
  _rules->clear();
  Column& box = InfoParts::ground(*_rules, I18n::card_name(face.card->name),
                                  face.card->faction == Faction::none ? "neutral" : text_of(face.card->faction));
  auto& row = box.add<Row>(16.0f);
  InfoParts::rich(row, EffectText::bbcode(EffectText::lines_for(face.card)), 22).fit(Fit::fill, Fit::center);
  _add_actions(row, face);
}

// An owned one gets the inspect button alone. A missing one also gets either the offer to craft it
// or, where wants_craft declines, a line that tells where it comes from.
void LoadoutSheet::_add_actions(Row& row, const Face& face) {
  Button& inspect = row.adopt(UITheme::button(tr("loadout.inspect"), UITheme::BUTTON_SECONDARY,
                                              [this, &face] { _picker.inspect_asked(face.card, face.item); }));
  inspect.set_minimum({130, 0});
  inspect.fit(Fit::begin, Fit::center);
  if (!face.missing) return;
  if (CopyActions::wants_craft(face.item, 0, 1))
    row.add<CopyActions>(face.item, true).fit(Fit::begin, Fit::center);
  else
    InfoParts::wrapped(row, ItemTexts::source_text(ProgressionData::reward_source(face.item)), 18, UITheme::MUTED);
}

// One button for each life that has a reprisal of its own
void LoadoutSheet::_show_lives() {
  const Loadout& loadout = _picker.loadout();
  const std::vector<int> lives = Characters::lives_of(loadout.character);
  // A single reprisal serves all lives, so the count becomes 0 and the row is hidden. Two
  // reprisals give the buttons PhoneLife1 and PhoneLife2, for slots 0 and 1.
  const size_t count = loadout.reprisals.size() > 1 ? loadout.reprisals.size() : 0;
  _lives->clear();
  _lives->set_visible(count > 0);
  for (size_t i = 0; i < count; ++i) {
    const int life = static_cast<int>(i);
    Button& button = _lives->adopt(choice_button(I18n::card_name(Characters::reprisal(loadout.reprisals[i])->name)));
    button.name = "PhoneLife" + std::to_string(life + 1);
    // Reading lives[i] relies on the loadout having no more reprisals than its character has
    // lives.
    button.set_value(tr("loadout.life_n", life + 1, lives[i]));
    button.set_wrap(Wrap::words);
    button.expand(true, false);
    button.set_pressed(life == _picker.slot());
    button.on_pressed.connect([this, life] {
      // A missing reprisal still being viewed would otherwise hide the one chosen for this life,
      // as refresh() prefers it.
      _reprisal.clear();
      _picker.choose_slot(life);
    });
  }
}

}  // namespace qm
