// The shop: both kinds of packs on its counter, to be bought for gold or, once owned, opened.
#pragma once

#include <string>
#include <vector>

#include "base/listeners.h"
#include "scene/containers.h"
#include "ui/detail/server_request.h"
#include "ui/toolkit/screen.h"

namespace qm {

class Button;
class Label;
class PackFinishPicker;
class PackOpening;
class PackTile;
class ScreenHeader;
class TutorialDirector;

class ShopScreen : public Screen {
 public:
  static constexpr std::string_view SCENE = "scenes/shop_screen";
  static inline std::string return_scene = "scenes/main_menu";
  static constexpr std::string_view KINDS[] = {"collection", "standard"};  // from left to right

  ShopScreen();
  void entered() override;
  bool cancelled() override;
  void resized() override;

  void refresh();                                            // what can be bought and opened now
  void open_pack(const std::string& kind, bool from_stock);  // in a finish of the player's choice, if there are several
  bool busy() const { return _request.busy(); }              // while the server opens a pack

  // Its parts
  Label* status;
  PackTile* tile(std::string_view kind) const;
  PackFinishPicker* picker() const { return _picker.get(); }  // null while nothing is chosen
  PackOpening* ceremony() const;                              // null while no pack is being opened

 private:
  void _focus_waiting();
  Task<> _load();
  Task<> _read_wrappers();  // before the picker is first opened, a little in each frame
  Task<> _read(TextureRef wrapper);
  void _begin_coaching();
  Task<> _open(std::string kind, bool from_stock, std::string finish);
  ScreenHeader* _header;
  Box* _counter;
  std::vector<PackTile*> _tiles;
  Listening _collection_changes;
  Ref<PackFinishPicker> _picker;
  std::vector<TextureRef> _wrappers;  // kept for the picker and the ceremony, so that they open at once
  ServerRequest _request{[this](const std::string& refusal) { status->set_text(refusal); }, [this] { refresh(); }};
  TutorialDirector* _coach = nullptr;  // during the newcomer's tour
};

}  // namespace qm
