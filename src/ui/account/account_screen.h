// The player's account: who is signed in and how, more ways to sign in, and signing out. Most screens send guests here.
#pragma once

#include <string>
#include <string_view>

#include "ui/account/sign_in_screen.h"

namespace qm {

class AccountCards;
class ScreenHeader;

class AccountScreen : public SignInScreen {
 public:
  static constexpr std::string_view SCENE = "scenes/account_screen";
  static inline std::string& return_scene = AuthService::return_scene;
  AccountScreen() { portrait_design_width = 640; }
  void resized() override { _arrange(); }

 protected:
  void _build() override;
  void _render() override;
  Task<> _load() override;
  void _after_login(const std::string& told) override;

 private:
  void _build_facts();
  void _build_ways_in();
  void _build_offer();
  void _offer_first_pack();
  void _arrange();  // side by side, in a tall window one below the other
  void _show_methods();
  void _show_panels();  // shows only panels with content
  void _remove_method(const std::string& id);
  Task<> _reload_profile();
  Task<> _sign_out();

  ScreenHeader* _header = nullptr;
  Margin* _edges = nullptr;
  Grid* _page = nullptr;
  std::string _was_guest;  // account id of the guest who came here
  Column *_facts = nullptr, *_ways_in = nullptr, *_methods = nullptr, *_offer = nullptr, *_first_pack = nullptr;
  Control* _above_ways_in = nullptr;  // keeps the panels apart in a tall window
  AccountCards* _cards = nullptr;
  Box* _other_ways = nullptr;
  Panel *_sign_in_panel = nullptr, *_replace_panel = nullptr, *_offer_panel = nullptr;
  Label* _identity = nullptr;
  Button* _sign_out_button = nullptr;
  Listening _collection_changes;
};

}  // namespace qm
