// Starts an online match: signs the player in, connects to the game server, waits for a rival (the next player, a
// friend with a code, or one of the same rank) and hands the match over to the battle screen.
//
//   OnlineScreen::pending_start = {"join", code};      // begins at once, or as soon as the player has signed in
//   go(OnlineScreen::SCENE);
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "base/listeners.h"
#include "platform/auth_service.h"
#include "scene/widgets.h"
#include "ui/toolkit/screen.h"

namespace qm {

class BoardModal;
class BoardSchematic;
class LoadoutSummary;
class RemoteSession;
class RivalScene;
class RoomCode;
class ScreenHeader;
class SearchRing;
class SignOutPrompt;

class OnlineScreen : public Screen {
 public:
  static constexpr std::string_view SCENE = AuthService::ONLINE_SCENE, ACCOUNT_SCENE = "scenes/account_screen";
  static constexpr int CANCEL_WAIT_MSEC = 2000;  // for the server's answer

  struct Start {
    std::string mode, code;  // one of Protocol's modes; the code of a room or the id of a challenge
    bool only_back = false;  // only returns to the match left open by the last run; without one, leads to the menu
  };
  static inline std::optional<Start> pending_start;
  static inline bool begins_run = false;  // the program opens here: a match that the last run left open comes first

  static std::string valid_address(std::string_view typed);  // trimmed; empty when it is no server's address
  static std::string elapsed_text(double seconds);

  OnlineScreen();
  ~OnlineScreen() override;
  void entered() override;
  void left() override;
  void update(double dt) override;
  bool cancelled() override;

  const RemoteSession* session() const { return _session.get(); }  // the one being connected, or null
  void show_room_code(const std::string& code);
  void show_search(std::string_view mode, double seconds);  // `seconds`: since the search began

  // Widgets
  Label *account_line, *status_label;
  Button *account_button, *account_action, *board_button, *quick_button, *create_button, *join_button, *copy_button,
      *cancel_button;
  TextField *address_field, *code_field;
  Column* play_group;
  Control* address_box;
  RoomCode* room_code;

 private:
  enum class AccountAction { none, sign_out, retry };

  // Widgets
  void _build_account();
  void _build_play();
  void _build_waiting();
  void _arrange();
  void _refresh();
  void _show_status(const std::string& text, bool error = false);
  void _hide_short_wait();

  // The account
  void _restore(std::string note = "");
  Task<> _sign_in(std::string note);
  void _show_account(const QKHttpResult& restored);
  void _act_on_account();
  void _open_account();
  Task<> _sign_out();

  // A match
  void _start(Start wanted);
  Task<> _connect(Start wanted, std::string address);
  void _join();
  void _follow();  // reacts to the session's state
  void _hand_over();
  void _cancel();
  void _end_wait(const std::string& text = "", bool error = false);
  bool _is_idle() const { return !_session && !_waiting && !_busy && !_signing_in; }
  bool _is_signed_in() const;

  ScreenHeader* _header;
  RivalScene* _scene;
  Control* _page;
  Row* _account_row;
  Panel* _panel;
  LoadoutSummary* _loadout;
  BoardSchematic* _board_drawing;
  Label* _board_name;
  SearchRing* _ring;
  Column* _room_box;
  BoardModal* _boards;
  SignOutPrompt* _sign_out_prompt;

  std::shared_ptr<RemoteSession> _session;
  std::optional<Start> _held_start;  // waits until the player has signed in
  std::optional<Start> _again;       // a failed start that the large button tries again; none for a quick match
  bool _only_back = false;
  AccountAction _action = AccountAction::none;
  bool _signing_in = false, _busy = false, _anonymous = false;  // busy: an access token is being fetched
  bool _waiting = false;                                        // the wait for a match shows
  int64_t _cancelled_at = -1, _wait_began = 0;                  // milliseconds
  Listening _session_lost, _collection_changes;
};

}  // namespace qm
