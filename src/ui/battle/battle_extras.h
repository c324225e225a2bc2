// The parts around a match that have screens of their own: intro, objectives, essence, history, settings, shown cards,
// spells, tutorial, keys, the 3D table, online play. The battle screen knows them only by the interfaces below. The
// classes here show nothing and forbid nothing. The real ones are in rooms above this one, and
// `BattleView::fill_extras` puts them in (ui/extras/extras.h).
#pragma once

#include <array>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/task.h"
#include "core/battle/event.h"
#include "core/battle/match_stats.h"
#include "scene/control.h"
#include "ui/battle/battle.h"
#include "ui/cards/shown_stats.h"

namespace qm {

class ResultOverlay;

// The base of all parts. A part is made before the screen has any widget; in `build` it adds its own to
// `_battle.screen`, listens to others and asks for input. Controls added there get keys before the screen does.
class BattlePart {
 public:
  explicit BattlePart(Battle& battle) : _battle(battle) {}
  virtual ~BattlePart() = default;
  virtual void build() {}  // once: widgets and theme are there, the match is not yet

 protected:
  Battle& _battle;
};

struct IntroSide {
  std::string name;
  WornCosmetics worn;
};

class IntroPart : public BattlePart {  // both players meet
 public:
  using BattlePart::BattlePart;
  virtual void play(const std::array<IntroSide, 2>& sides, const std::string& board) {}
  virtual Task<> play_objectives() { co_return; }
  virtual bool is_open() const { return false; }
  Signal<> finished;  // after `play` has shown the intro: the board can be seen
};

class ObjectivesPart : public BattlePart {
 public:
  using BattlePart::BattlePart;
  virtual Control* panel() { return nullptr; }
  virtual std::vector<Control*> cards() { return {}; }
  virtual Cards pictured() const { return {}; }  // whose pictures the goals borrow
  virtual void set_objectives(const std::vector<ObjectiveView>& objectives, int local_seat) {}
  virtual void fly_chip(const Event& progress, Vec2 from, double speed) {}  // and shows the progress when it lands
  virtual void resolve(const std::string& id, int winner, const Json& reward) {}  // -1: cancelled
  virtual void refresh_presentation() {}
  enum class Form { cards, row, column };  // the last two are a phone's
  virtual void set_form(Form form) {}
};

class EssencePart : public BattlePart {  // colors picked from the player's row, prices with a choice, evolutions
 public:
  using BattlePart::BattlePart;
  virtual void reset() {}  // clears the selected color and closes the modal
  virtual void sync() {}
  virtual bool is_open() const { return false; }
  virtual void close_view() {}
  virtual EssenceKind selected() const { return EssenceKind::none; }
  virtual void cancel_selection() {}
  virtual bool can_drop(int slot, EssenceKind color, bool own) const { return false; }
  virtual void drop(int slot, EssenceKind color) {}
  virtual bool click(int slot, bool own) { return false; }  // true: the click was used up
  virtual bool wants_choice(int hand_index, int slot) const { return false; }
  virtual void open_play(int hand_index, int slot, bool own) {}
};

class HistoryPart : public BattlePart {
 public:
  using BattlePart::BattlePart;
  virtual void open() {}  // with what BattleLog has noted
  virtual bool is_open() const { return false; }
  virtual Control* modal() { return nullptr; }
};

class SettingsPart : public BattlePart {
 public:
  using BattlePart::BattlePart;
  virtual void open() {}
  virtual void refresh() {}  // speed or effects changed
  virtual bool is_open() const { return false; }
  virtual Control* modal() { return nullptr; }
};

class DetailPart : public BattlePart {  // a card in full, the explanation of a term, and the glossary
 public:
  using BattlePart::BattlePart;
  virtual void open_card(CardRef card, const ShownStats& stats = {}, CardRef module = nullptr, bool own = false) {}
  virtual void open_unit(const Unit& unit, bool own) {}
  virtual bool open_term(const std::string& term) { return false; }
  virtual void open_glossary(const std::string& section = "keywords") {}
  virtual bool is_open() const { return false; }
  virtual Control* modal() { return nullptr; }
};

struct BigCard {
  CardRef card;
  Vec2 from;
  double delay;                                // in plain seconds
  std::function<void()> shown, burning, gone;  // each may be empty
};

class CardShowPart : public BattlePart {  // cards shown large beside and over the board during a playback
 public:
  using BattlePart::BattlePart;
  virtual void prepare(const Events& events) {}  // before they are played: reads and composes their cards
  virtual Task<> read() { co_return; }           // waits until the last card was shown long enough
  virtual Task<> uncover(std::vector<Rect> places) { co_return; }  // removes a card over them once it is read
  virtual Rect shown() const { return {}; }                        // where a card can be read now
  // A spell or module. `shown` gets its control once effects can start there; `scene` is where it will act.
  virtual void spell(CardRef card, bool own, const Rect& scene, std::function<void(Control& from)> shown) {}
  // A module that flies to its unit; false: it did not land.
  virtual Task<bool> install(CardRef module, bool own, Ref<Control> target) { co_return true; }
  virtual void revealed(CardRef card, bool own, const Rect& scene, CardRef module) {}
  virtual Task<> reprisal(CardRef card, const std::string& title, Vec2 from) { co_return; }
  virtual void mastery(CardRef card, Control& on) {}
  // Shows a card over the middle of the screen, then burns it. False: not shown, and no callback will run.
  virtual bool big(const BigCard& show) { return false; }
  virtual void full_screen(std::string_view preset, CardRef card, std::string_view moment, Control* target) {}
  // A skip leaves the big card alone, since the turn still waits for its callbacks; the end takes everything away.
  enum class End { skipped, over };
  virtual void clear(End end) {}
};

class SpellPart : public BattlePart {  // what an effect looks like on its target
 public:
  using BattlePart::BattlePart;
  virtual void play(std::string_view effect, Control& target, Color color) {}
  virtual void play_card(CardRef card, Control& target) {}
  virtual void projectile(Vec2 from, Vec2 to, Color color) {}
  virtual void plug(Control& target, Color color) {}
};

class TutorialPart : public BattlePart {
 public:
  using BattlePart::BattlePart;
  virtual void attach() {}  // the match that begins is the tutorial's
  virtual void match_over(bool won) {}
  virtual void start_again() {}
  virtual void go_on() {}                           // after a won online match: shows shop, decks, missions
  virtual float head() const { return 0; }          // height at the top of the screen that the coach's bubble covers
  virtual Control* skip_stop() { return nullptr; }  // for the cursor, while the bubble has no focus of its own
  virtual bool holds_lock() { return false; }       // a card comes first, and pressing the lock button only says so
};

struct HandFlight {  // of a card from its pile into a hand
  bool own;
  int index;     // in that hand
  CardRef card;  // turns face up as it arrives; empty: it stays a back
  std::string back;
  Vec2 from;           // on the stage
  double delay, pace;  // the delay in plain seconds
  std::function<void()> landed;
};

class TablePart : public BattlePart {  // the 3D table over the 2D board
 public:
  using BattlePart::BattlePart;
  virtual void set_view_mode(std::string_view mode, bool save = true) {}  // "2d", "3d"
  virtual void set_quality(std::string_view level) {}                     // "high", "low"
  virtual bool is_attached() const { return false; }
  virtual Control* view() { return nullptr; }
  virtual void form_changed() {}   // the window's form changed: wide, tall, compact
  virtual void board_changed() {}  // cells, lanes or their skins
  virtual void presentation_changed() {}
  virtual bool touch_drag_over(Vec2 finger, const DragData& data) { return false; }
  // The corners of an element of a slot's card, on the stage; empty: the flat board shows it
  virtual Polygon element_quad(const SlotView& view, std::string_view element) { return {}; }
  virtual Polygon seat_outline(const SlotView& view) { return {}; }     // the same of the slot itself
  virtual bool fly_to_hand(const HandFlight& flight) { return false; }  // false: the flat board shows it
  virtual int flight_count() const { return 0; }
  virtual void clear_flights() {}
};

class OnlinePart : public BattlePart {  // drives a match that runs on a server
 public:
  using BattlePart::BattlePart;
  virtual bool start() { return false; }  // with the battle's session; false: no server runs the match
  virtual void update(double dt) {}
  virtual bool is_locking() const { return false; }  // the server has not answered yet
  virtual void forfeit() {}
  virtual void show_result() {}
  virtual void close() {}
  virtual std::string mode() const { return "online"; }
};

class CursorPart : public BattlePart {  // keys and gamepad on the board
 public:
  using BattlePart::BattlePart;
  virtual bool carries_card() const { return false; }  // from the hand to a place on the board
};

class ResultPart : public BattlePart {  // what the end of a match shows between its text and its buttons
 public:
  using BattlePart::BattlePart;
  struct Side {
    std::string title;
    MatchStats::Summary summary;
  };
  virtual std::unique_ptr<Control> summary(const std::vector<Side>& sides) { return nullptr; }
  virtual std::unique_ptr<Control> rewards_note(const std::string& text) { return nullptr; }
  // Rewards and change of rank after an online match; fills itself as the server reports them.
  virtual std::unique_ptr<Control> rewards() { return nullptr; }
  virtual void dress(ResultOverlay& overlay, std::string_view result) {}  // as a "win", "loss" or "draw"
};

class ReportPart : public BattlePart {  // anonymous counts of matches, and what friends see of the player
 public:
  using BattlePart::BattlePart;
  virtual void match_started(const std::string& mode) {}
  virtual void match_ended(const std::string& mode, int winner) {}
  virtual void match_left(const std::string& mode) {}  // before its end
};

class BattleExtras {
 public:
  explicit BattleExtras(Battle& battle) : battle(battle) {}
  Battle& battle;
  void build();  // every part, in the order below

  template <class Part>
  using Owned = std::unique_ptr<Part>;
  Owned<IntroPart> intro = std::make_unique<IntroPart>(battle);
  Owned<ObjectivesPart> objectives = std::make_unique<ObjectivesPart>(battle);
  Owned<EssencePart> essence = std::make_unique<EssencePart>(battle);
  Owned<HistoryPart> history = std::make_unique<HistoryPart>(battle);
  Owned<SettingsPart> settings = std::make_unique<SettingsPart>(battle);
  Owned<DetailPart> detail = std::make_unique<DetailPart>(battle);
  Owned<CardShowPart> cards = std::make_unique<CardShowPart>(battle);
  Owned<SpellPart> spells = std::make_unique<SpellPart>(battle);
  Owned<TutorialPart> tutorial = std::make_unique<TutorialPart>(battle);
  Owned<TablePart> table = std::make_unique<TablePart>(battle);
  Owned<OnlinePart> online = std::make_unique<OnlinePart>(battle);
  Owned<CursorPart> cursor = std::make_unique<CursorPart>(battle);
  Owned<ResultPart> result = std::make_unique<ResultPart>(battle);
  Owned<ReportPart> reports = std::make_unique<ReportPart>(battle);
};

}  // namespace qm
