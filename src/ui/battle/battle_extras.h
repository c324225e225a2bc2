// What stands around a match and has screens of its own: intro, objectives, essence, history, settings, shown cards,
// spells, tutorial, keys, the 3D table, online play. The battle screen knows each by the few questions below. The
// classes here are their empty forms: they show nothing and forbid nothing. Which form a match gets is chosen in
// `BattleExtras::choose`.
#pragma once

#include <array>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/task.h"
#include "core/battle/event.h"
#include "core/battle/match_stats.h"
#include "net/local_session.h"
#include "scene/control.h"
#include "ui/battle/battle.h"
#include "ui/cards/shown_stats.h"

namespace qm {

struct IntroSide {
  std::string name;
  WornCosmetics worn;
};

class IntroPart {  // both players meet
 public:
  virtual ~IntroPart() = default;
  virtual void play(const std::array<IntroSide, 2>& sides, const std::string& board) {}
  virtual Task<> play_objectives() { co_return; }
  virtual bool is_open() const { return false; }
};

class ObjectivesPart {
 public:
  virtual ~ObjectivesPart() = default;
  virtual Control* panel() { return nullptr; }
  virtual std::vector<Control*> cards() { return {}; }
  virtual void set_objectives(const std::vector<ObjectiveView>& objectives, int local_seat) {}
  virtual void fly_chip(const Event& progress, Vec2 from, double speed) {}  // and shows the progress when it lands
  virtual void resolve(const std::string& id, int winner, const Json& reward) {}  // -1: cancelled
  virtual void refresh_presentation() {}
};

class EssencePart {  // colours picked from the own row, prices with a choice, evolutions
 public:
  virtual ~EssencePart() = default;
  virtual void reset() {}  // no colour is selected, its modal is closed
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

class HistoryPart {
 public:
  virtual ~HistoryPart() = default;
  virtual void open() {}  // with what BattleLog has noted
  virtual bool is_open() const { return false; }
  virtual Control* modal() { return nullptr; }
};

class SettingsPart {
 public:
  virtual ~SettingsPart() = default;
  virtual void open() {}
  virtual void refresh() {}  // speed or effects changed
  virtual bool is_open() const { return false; }
  virtual Control* modal() { return nullptr; }
};

class DetailPart {  // a card in full, and the explanation of a term
 public:
  virtual ~DetailPart() = default;
  virtual void open_card(CardRef card, const ShownStats& stats = {}, CardRef module = nullptr, bool own = false) {}
  virtual void open_unit(const Unit& unit, bool own) {}
  virtual bool open_term(const std::string& term) { return false; }
  virtual bool is_open() const { return false; }
  virtual Control* modal() { return nullptr; }
};

class CardShowPart {  // cards shown large beside and over the board during a playback
 public:
  virtual ~CardShowPart() = default;
  // A spell or module; `shown` runs with its control once it can be aimed from, `target_x` is where it will act.
  virtual void spell(CardRef card, bool own, std::optional<float> target_x, std::function<void(Control& from)> shown) {}
  // A module that flies to its unit; false: it did not land.
  virtual Task<bool> install(CardRef module, bool own, Ref<Control> target) { co_return true; }
  virtual void revealed(CardRef card, std::optional<float> target_x, CardRef module) {}
  virtual Task<> reprisal(CardRef card, const std::string& title, Vec2 from) { co_return; }
  virtual void mastery(CardRef card, Control& on) {}
  // Over the middle of the screen, then it burns away. False: it is not shown, and neither call will run.
  virtual bool big(CardRef card, Vec2 from, double delay, std::function<void()> shown, std::function<void()> gone) {
    return false;
  }
  virtual void full_screen(std::string_view preset, CardRef card, std::string_view moment, Control* target) {}
  virtual void clear() {}
};

class SpellPart {  // what an effect looks like on its target
 public:
  virtual ~SpellPart() = default;
  virtual void play(std::string_view effect, Control& target, Color color) {}
  virtual void play_card(CardRef card, Control& target) {}
  virtual void projectile(Vec2 from, Vec2 to, Color color) {}
  virtual void plug(Control& target, Color color) {}
};

class TutorialPart {
 public:
  virtual ~TutorialPart() = default;
  virtual std::shared_ptr<LocalSession> pending() const { return nullptr; }  // a prepared match that waits
  virtual std::shared_ptr<LocalSession> take_pending() { return nullptr; }
  virtual void attach(BattleView& screen) {}
  virtual void match_over(bool won) {}
  virtual void start_again() {}
};

class TablePart {  // the 3D table over the 2D board
 public:
  virtual ~TablePart() = default;
  virtual bool is_attached() const { return false; }
  virtual Control* view() { return nullptr; }
  virtual void board_changed() {}  // cells or lanes are others
  virtual void presentation_changed() {}
  virtual bool touch_drag_over(Vec2 finger, const DragData& data) { return false; }
};

class OnlinePart {  // drives a match that runs on a server
 public:
  virtual ~OnlinePart() = default;
  virtual bool start() { return false; }  // false: there is no such session, the screen leaves
  virtual void update(double dt) {}
  virtual bool planning() const { return true; }
  virtual bool mulligan_phase() const { return false; }
  virtual void lock_in() {}
  virtual void forfeit() {}
  virtual void show_result() {}
  virtual void close() {}
  virtual std::string mode() const { return "online"; }
};

class CursorPart {  // keys and gamepad on the board
 public:
  virtual ~CursorPart() = default;
};

class ResultPart {  // what the end of a match shows between its text and its buttons
 public:
  virtual ~ResultPart() = default;
  struct Side {
    std::string title;
    MatchStats::Summary summary;
  };
  virtual std::unique_ptr<Control> summary(const std::vector<Side>& sides, float width) { return nullptr; }
  virtual std::unique_ptr<Control> rewards_note(const std::string& text) { return nullptr; }
};

class ReportPart {  // anonymous counts of matches, and what friends see of the player
 public:
  virtual ~ReportPart() = default;
  virtual void match_started(const std::string& mode) {}
  virtual void match_ended(const std::string& mode, int winner) {}
  virtual void match_left(const std::string& mode) {}  // before its end
};

class BattleExtras {
 public:
  static std::unique_ptr<BattleExtras> choose(Battle& battle);

  template <class Part>
  using Owned = std::unique_ptr<Part>;
  Owned<IntroPart> intro = std::make_unique<IntroPart>();
  Owned<ObjectivesPart> objectives = std::make_unique<ObjectivesPart>();
  Owned<EssencePart> essence = std::make_unique<EssencePart>();
  Owned<HistoryPart> history = std::make_unique<HistoryPart>();
  Owned<SettingsPart> settings = std::make_unique<SettingsPart>();
  Owned<DetailPart> detail = std::make_unique<DetailPart>();
  Owned<CardShowPart> cards = std::make_unique<CardShowPart>();
  Owned<SpellPart> spells = std::make_unique<SpellPart>();
  Owned<TutorialPart> tutorial = std::make_unique<TutorialPart>();
  Owned<TablePart> table = std::make_unique<TablePart>();
  Owned<OnlinePart> online = std::make_unique<OnlinePart>();
  Owned<CursorPart> cursor = std::make_unique<CursorPart>();
  Owned<ResultPart> result = std::make_unique<ResultPart>();
  Owned<ReportPart> reports = std::make_unique<ReportPart>();
};

}  // namespace qm
