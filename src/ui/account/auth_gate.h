// The first screen of the game. It brings back the last session and leads on to the menu; where there is none it offers
// to play as a guest, with an account, or offline.
#pragma once

#include <string_view>

#include "ui/account/sign_in_screen.h"

namespace qm {

class TavernHall;

class AuthGate : public SignInScreen {
 public:
  static constexpr std::string_view SCENE = AuthService::GATE_SCENE;
  static constexpr float PORTRAIT_WIDTH = 600;
  AuthGate() : SignInScreen(PORTRAIT_WIDTH) {}
  void ready() override;
  void resized() override { _place(); }
  Button& primary_button() const;

 protected:
  void _build() override;
  void _render() override;
  Task<> _load() override;
  void _after_login(const std::string& told) override;

 private:
  // Building
  void _build_choices(Column& column);
  void _build_forms(Column& column);
  void _build_loader();
  void _place();
  void _add_hall();
  void _place_hall();
  void _show_choices();

  Task<> _prepare();
  Task<> _offer_to_give_up();
  void _show_forms();  // in place of the loader
  void _play_offline();
  void _enter_menu(bool with_player);  // `with_player`: waits for the player's name
  Task<> _lead_over(bool with_player);
  Completion<> _sink_away();
  void _show_menu();
  void _change_language();

  TavernHall* _hall = nullptr;
  Scroll* _scroll = nullptr;
  Margin* _page = nullptr;
  Control *_logo = nullptr, *_view = nullptr;  // _view keeps the hall free in a tall window
  Box* _forms = nullptr;
  Button *_retry = nullptr, *_offline = nullptr, *_give_up = nullptr;
  Control* _loader = nullptr;
  Label* _loader_text = nullptr;
  bool _steam_tried = false, _leaves = false;
};

}  // namespace qm
