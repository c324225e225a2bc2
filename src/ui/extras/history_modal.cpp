/*
 * Lists the turns of a match as blocks, each with a board, the plays of both sides and log lines
 * that unfold. `open` takes the rows and builds the first blocks at once; `update` then adds one
 * block at a time until all rows are shown. The number of blocks built so far is also the index of
 * the next row. Sizes depend on the device's form, so a change of form rebuilds the list, while
 * `_unfolded` remembers which turns were open. Pressed cards from boards and thumbnails leave
 * through `card_pressed`, which the part at the end connects to the card detail.
 */
#include "ui/extras/history_modal.h"

#include <cmath>
#include <set>

#include "base/text.h"
#include "core/i18n.h"
#include "core/texts/text_colors.h"
#include "scene/tween.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_view.h"
#include "ui/cards/card_cell.h"
#include "ui/extras/extras.h"
#include "ui/extras/history_board.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/palette.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr size_t BUILT_AT_ONCE = 2;  // turns that can be seen when it opens
constexpr float WIDE_FROM = 1300;    // width of a window with room for a turn's parts side by side

// One side's part of a turn, in a soft light of its color.
class Lit : public Column {
 public:
  explicit Lit(Color color) : Column(6), _color(color) { expand(true, false); }
  void draw(Canvas& canvas) override {
    constexpr float HEIGHT = 230;  // of one line of cards
    // The light is white and made once for all sides; the color is applied when it is drawn. Its
    // height is capped, so it doesn't stretch over several lines of cards.
    static const TextureRef LIGHT = radial_gradient({{0, {1, 1, 1, 0.3f}}, {1, {1, 1, 1, 0}}});
    canvas.picture(LIGHT, {{0, 0}, {size().x, std::min(size().y, HEIGHT)}}, _color);
  }

 private:
  const Color _color;
};

// Cards on quiet rails, one under each line of them.
class Shelf : public Flow {
 public:
  Shelf() : Flow(8, 8) {}
  void draw(Canvas& canvas) override {
    constexpr Color CUT = Color::hex("060412"), SHINE = Palette::SHINE.with_alpha(0.5f),
                    METAL = Palette::BRASS.with_alpha(0.5f);
    // Holds the lower edge of the cards in each line. Items side by side have the same height, and
    // the set keeps it once, so a line gets one rail. This relies on the card being the topmost
    // thing in its item; the rail, 5 high, fits into the gap of 10 below it.
    std::set<float> heights;
    for (const Control* item : shown_children())
      heights.insert(item->position().y + CardView::SIZE.y * HistoryModal::thumb_scale());
    for (const float y : heights) {
      canvas.rect({{0, y}, {size().x, 5}}, CUT);
      canvas.rect({{0, y + 1}, {size().x, 1}}, SHINE);
      canvas.rect({{0, y + 2}, {size().x, 2}}, METAL);
    }
  }
};

// Engraved ground between two fine lines of gold.
class Engraved : public Margin {
 public:
  Engraved() : Margin({16, 10, 16, 10}) {}
  void draw(Canvas& canvas) override {
    constexpr Color TOP = Color::hex("14102a"), FOOT = Color::hex("0b0919");
    constexpr float STEP = 14, WAVE = 3, LENGTH = 90, TURN = 6.2831853f;
    const float width = size().x, height = size().y;
    canvas.polygon({{0, 0}, {width, 0}, {width, height}, {0, height}}, {TOP, TOP, FOOT, FOOT});
    // Stops short of the foot by the height of a wave, so that no wave crosses the lower line.
    for (float y = STEP; y < height - WAVE; y += STEP) {
      Polygon wave;
      // Six points make one wave of 90. Adding y * 5 shifts each line against the one above by 70,
      // so the crests don't stand in columns. The line at 14 starts at 14 + 3 * sin(280°), about
      // 11.
      for (float x = 0; x <= width; x += LENGTH / 6)
        wave.push_back({x, y + WAVE * std::sin((x + y * 5) * TURN / LENGTH)});
      canvas.polyline(wave, {1, 1, 1, 0.025f});
    }
    for (const float y : {0.0f, height - 1}) canvas.rect({{0, y}, {width, 1}}, UITheme::ACCENT.with_alpha(0.55f));
  }
};

// A stone of gold before the number of a turn.
class Stone : public Control {
 public:
  Stone() {
    pointer = Pointer::ignore;
    set_minimum({22, 22});
    fit(Fit::begin, Fit::center);
  }
  void draw(Canvas& canvas) override {
    const Vec2 middle = size() / 2, across{middle.x, 0}, down{0, middle.y};
    // Each facet is a triangle from the middle to two neighboring corners of the diamond. The
    // upper left is the lightest and the lower right the darkest, as if lit from the upper left.
    const auto facet = [&](Vec2 a, Vec2 b, const char* color) {
      canvas.polygon({middle, middle + a, middle + b}, Color::hex(color));
    };
    facet(-across, -down, "fff0c4"), facet(-down, across, "e0ac4c");
    facet(across, down, "6e4c1c"), facet(down, -across, "b5832f");
  }
};

}  // namespace

// The lines of a turn, which unfold downward and push the content below.
class HistoryModal::Fold : public Margin {
 public:
  Fold() {
    // While it unfolds, the content is taller than the fold and starts above it; the clip hides
    // that part.
    clip = Clip::rect;
    hide();
  }
  void open(bool on) {
    constexpr double SECONDS = 0.2;
    // A closing tween ends by hiding the fold, so it must be stopped before the fold opens again.
    // The new one starts from the present `_share`: a fold caught at 0.4 goes on from there.
    if (_moving) _moving->stop();
    // Without tweens the end state is set at once.
    if (!Fx::tweens_on()) return set_visible(on), _set_share(on ? 1.0f : 0.0f);
    // Opening shows the fold before it grows, and closing hides it only after it has shrunk;
    // otherwise the movement couldn't be seen.
    if (on) show();
    _moving = make_tween(*this);
    _moving->each(SECONDS, _share, on ? 1 : 0, [this](float share) { _set_share(share); }).curve(Curve::cubic_out);
    if (!on) _moving->call([this] { hide(); });
  }

 protected:
  // Reports only the unfolded share of the height, which is what moves the content below.
  float content_height(float width) const override { return Margin::content_height(width) * _share; }
  void arrange() override {
    // Lays the content out at its whole height with its foot on the fold's foot. With 200 in all
    // and a share of 0.25 the fold is 50 high and the content starts at -150, so its last 50 show
    // and it seems to slide down.
    const float whole = Margin::content_height(size().x);
    for (Control* child : shown_children()) place(*child, {{0, size().y - whole}, {size().x, whole}});
  }

 private:
  void _set_share(float share) {
    _share = share;
    // The height depends on the share, so the layout has to be measured anew at each step.
    needs_changed();
  }
  float _share = 0;
  TweenRef _moving;
};

// On phones, large enough for the cards' names to be read
float HistoryModal::thumb_scale() { return TouchKit::is_phone() ? PHONE_THUMB_SCALE : THUMB_SCALE; }

// ----- Its texts

std::string HistoryModal::target_text(const HistoryPlay& play) {
  // Lives and lanes count from 0 and are shown from 1. A reprisal names its life and no place;
  // other plays with a negative lane have no place, and the text stays empty.
  if (play.kind == PlayKind::reprisal) return tr("history.reprisal_of_life_n", play.life + 1);
  if (play.lane < 0) return "";
  const std::string place = play.pos_key == "battle.unique" ? tr("history.location_n", play.lane + 1)
                                                            : tr("history.slot", play.lane + 1, tr(play.pos_key));
  return tr(play.side == HistoryPlay::Side::foe ? "history.on_enemy" : "history.on_own", place);
}

// Counts of zero are left out, so a side without damage or losses yields an empty text.
std::string HistoryModal::outcome_text(const HistorySide& side) {
  std::vector<std::string> parts;
  for (const auto& [key, count] :
       {std::pair("history.base_damage", side.base_damage), std::pair("history.units_lost", side.units_lost),
        std::pair("history.lives_lost", side.lives_lost)})
    if (count > 0) parts.push_back(tr(key, count));
  return join(parts, "  ·  ");
}

// ----- The list

HistoryModal::HistoryModal() : Modal({.least = {1560, 900}, .gap = 12}) {
  name = "HistoryModal";
  add_head(tr("history.title"), 28);
  scroll = &content->add<Scroll>();
  scroll->expand();
  auto& lines = scroll->add<Column>(0);
  lines.expand(true, false);
  _list = &lines.add<Column>(14);
  empty = &lines.adopt(UITheme::text_label(tr("history.empty"), 22, UITheme::MUTED));
}

void HistoryModal::open(std::vector<HistoryRow> rows) {
  history = std::move(rows);
  // Cleared here and not in `_show_turns`, so that a rebuild keeps the unfolded turns while a new
  // opening starts with all of them folded.
  _unfolded.clear();
  _show_turns();
  open_view();
}

void HistoryModal::_show_turns() {
  _built_for = TouchKit::form();
  // The lists below point into the blocks that go with this call, so they must be emptied along
  // with it. `turn_blocks` must be empty too because its size picks the next row.
  _list->clear();
  turn_blocks.clear(), detail_views.clear(), detail_buttons.clear(), thumbs.clear(), boards.clear(), _parts.clear();
  empty->set_visible(history.empty());
  while (turn_blocks.size() < std::min(BUILT_AT_ONCE, history.size())) _add_turn(history[turn_blocks.size()]);
  scroll->set_scroll({});
  // Lets `update` add the turns that are still to come.
  updates(true);
}

// A box whose parts are side by side where there is room
Box& HistoryModal::_add_parts(Node& holder, float gap) {
  auto& parts = holder.add<Box>(room().x < WIDE_FROM, gap);
  parts.expand(true, false);
  // Remembered so that `resized` can turn the box between side by side and stacked without a
  // rebuild.
  _parts.push_back(&parts);
  return parts;
}

void HistoryModal::resized() {
  // The rebuild comes first, as it replaces the boxes in `_parts` that the next line turns. A
  // closed dialog needs none, since `open` builds the list anew.
  if (is_open() && _built_for != TouchKit::form()) _show_turns();
  for (Box* parts : _parts) parts->set_vertical(room().x < WIDE_FROM);
  Modal::resized();
}

void HistoryModal::update(double) {
  // Switches itself off when the dialog is closed or all is built. With 5 turns, two stand at
  // once, three updates add one each, and the next one ends it.
  if (!is_open() || turn_blocks.size() == history.size()) return updates(false);
  _add_turn(history[turn_blocks.size()]);
}

void HistoryModal::_add_turn(const HistoryRow& row) {
  const auto frame = UITheme::flat_box(UITheme::PANEL, UITheme::ACCENT.with_alpha(0.35f), 1, 10);
  frame->content = 12;
  auto& block = _list->add<Panel>(frame);
  block.pointer = Pointer::pass;
  turn_blocks.push_back(&block);
  auto& column = block.add<Column>(8);
  Button& toggle = _add_head(column, row.turn);

  auto& parts = _add_parts(column, 12);
  auto& board = parts.add<HistoryBoard>(row.board);
  board.card_pressed.connect([this](CardRef card) { card_pressed(card); });
  boards.push_back(&board);
  auto& sides = parts.add<Row>(6);
  sides.expand(true, false);
  _add_side(sides, row.sides[0], true);
  sides.add<Separator>(true);
  _add_side(sides, row.sides[1], false);

  Fold& lines = _add_lines(column, row.lines);
  // The button and the fold are held by reference, which works because both belong to the same
  // block. The turn is copied, so the lambda doesn't depend on the row.
  const auto open = [this, &toggle, &lines, turn = row.turn](bool on) {
    toggle.set_text(tr(on ? "history.hide_details" : "history.details"));
    lines.open(on);
    on ? void(_unfolded.insert(turn)) : void(_unfolded.erase(turn));
  };
  toggle.on_toggled.connect(open);
  // After a rebuild, a turn that was unfolded gets its pressed button and open lines back.
  if (_unfolded.contains(row.turn)) toggle.set_pressed(true), open(true);
}

Button& HistoryModal::_add_head(Node& block, int turn) {
  auto& head = block.add<Row>(6);
  head.add<Stone>();
  Label& title = head.adopt(UITheme::title_label(tr("history.turn_n", turn), 22));
  title.expand(true, false).fit(Fit::fill, Fit::center);
  Button& toggle = head.adopt(UITheme::button(tr("history.details")));
  toggle.set_toggle(true);
  toggle.override_font_size("font_size", 17);
  toggle.set_minimum({130, 38});
  detail_buttons.push_back(&toggle);
  return toggle;
}

// ----- One side of a turn

void HistoryModal::_add_side(Node& row, const HistorySide& side, bool own) {
  const float least_width = TouchKit::is_phone() ? 264 : 300;
  const Color color = own ? UITheme::PLAYER : UITheme::ENEMY;
  auto& column = row.add<Lit>(color);
  column.set_minimum({least_width, 0});
  // The sides share spare width by their number of cards: 6 against 2 gives 6 to 2. An idle side
  // counts as 1, so it still gets a share.
  column.set_stretch(static_cast<float>(std::max<size_t>(side.cards.size(), 1)));
  column.adopt(UITheme::text_label(tr(own ? "history.you" : "history.rival"), 18, color, 800));
  if (side.cards.empty()) {
    column.adopt(UITheme::text_label(tr("history.nothing_played"), 16, UITheme::MUTED));
  } else {
    auto& shelf = column.add<Shelf>();
    for (const HistoryPlay& play : side.cards) _add_play(shelf, play);
  }
  const std::string outcome = outcome_text(side);
  if (outcome.empty()) return;
  // The text wraps only between its parts.
  const std::string shown = replace_all(replace_all(outcome, " ", "\u00a0"), "\u00a0\u00a0·\u00a0\u00a0", "  ·  ");
  Label& text = column.adopt(UITheme::text_label(shown, 15, TextColors::color("damage")));
  text.name = "Outcome";
  text.set_wrap(Wrap::words);
}

void HistoryModal::_add_play(Node& plays, const HistoryPlay& play) {
  auto& item = plays.add<Column>(10);
  item.set_minimum({ITEM_WIDTH, 0});
  auto& cell = item.add<CardCell>(thumb_scale());
  cell.fit(Fit::center, Fit::begin);
  cell.show_card(play.card, {.place = CardPlace::hand, .art_only = true});
  // A press and a request for details do the same here, as the thumbnail shows only the art and
  // the card has to be opened to be read.
  const auto open_card = [this, card = play.card] { card_pressed(card); };
  cell.pressed.connect(open_card);
  cell.detail_asked.connect(open_card);
  thumbs.push_back(&cell);

  const std::string icon =
      TextColors::span(HistoryBoard::kind_color(play.kind).to_hex(), HistoryBoard::kind_icon(play.kind));
  auto& where = item.add<RichText>(icon + " " + target_text(play));
  where.pointer = Pointer::ignore;
  where.set_align(Align::center);
  where.override_color("default_color", UITheme::MUTED);
  where.override_font_size("normal_font_size", 14);
}

// ----- The lines of a turn

HistoryModal::Fold& HistoryModal::_add_lines(Node& block, const std::vector<HistoryRow::Line>& lines) {
  auto& fold = block.add<Fold>();
  detail_views.push_back(&fold);
  auto& columns = _add_parts(fold.add<Engraved>(), 24);
  // Rounds up, so the first column gets the odd line: 5 lines split into 3 and 2. A single line
  // leaves the second column empty, and the check below skips it together with its separator.
  // Without lines the fold has no text at all.
  const size_t half = (lines.size() + 1) / 2;
  for (const size_t first : {size_t{0}, half}) {
    std::vector<std::string> texts;
    for (size_t i = first; i < std::min(first + half, lines.size()); ++i)
      texts.push_back(TextColors::log_line(lines[i].kind, lines[i].text));
    if (texts.empty()) continue;
    if (first > 0) columns.add<Separator>(true);
    auto& text = columns.add<RichText>(join(texts, "\n"));
    text.pointer = Pointer::ignore;
    text.override_font_size("normal_font_size", 15);
    text.expand(true, false);
  }
  return fold;
}

// ----- In the match

namespace {

class HistoryInMatch : public HistoryPart {
 public:
  using HistoryPart::HistoryPart;

  void build() override {
    // The screen owns the dialog and this part only points to it. The pointer is null until
    // `build` has run, so that must come before the other methods.
    _modal = &_battle.screen.add<HistoryModal>();
    // The detail part is looked up at the press and not here, so the order in which the parts are
    // built doesn't matter.
    _modal->card_pressed.connect([this](CardRef card) { _battle.extras().detail->open_card(card); });
  }
  void open() override {
    const BattleLog& log = _battle.log();
    // The rows are made anew from the state and the log at each opening, so an open dialog doesn't
    // follow the match as it goes on.
    _modal->open(MatchHistory::build(*_battle.state(), log.entries, _battle.local, log.boards, log.last_turn()));
  }
  bool is_open() const override { return _modal->is_open(); }
  Control* modal() override { return _modal; }

 private:
  HistoryModal* _modal = nullptr;
};

}  // namespace

std::unique_ptr<HistoryPart> make_history(Battle& battle) { return std::make_unique<HistoryInMatch>(battle); }

}  // namespace qm
