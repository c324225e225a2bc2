#include "ui/packs/shop_screen.h"

#include <algorithm>

#include "cardkit/livery.h"
#include "core/i18n.h"
#include "core/player/economy.h"
#include "core/player/match_config.h"
#include "core/player/pack_finishes.h"
#include "core/player/progression_data.h"
#include "platform/telemetry.h"
#include "scene/stage.h"
#include "ui/coach/tutorial_director.h"
#include "ui/detail/guest_prompt.h"
#include "ui/packs/pack_finish_picker.h"
#include "ui/packs/pack_model.h"
#include "ui/packs/pack_opening.h"
#include "ui/packs/pack_stage_3d.h"
#include "ui/packs/pack_tile.h"
#include "ui/scenery/lamplight.h"
#include "ui/toolkit/focus_grid.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/screen_header.h"
#include "ui/toolkit/screen_nav.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

// ShopNight lies over the wall behind the counter, so that the packs stand out.
class ShopNight : public Control {
 public:
  ShopNight() { pointer = Pointer::ignore; }
  void draw(Canvas& canvas) override {
    const Color above = Livery::CUT.with_alpha(0.45f), below = Livery::CUT.with_alpha(0.86f);
    canvas.polygon({{0, 0}, {size().x, 0}, size(), {0, size().y}}, {above, above, below, below});
  }
};

}  // namespace

ShopScreen::ShopScreen() {
  name = "ShopScreen";
  portrait_design_width = 840;
  dress();
  add<ShopNight>().cover();
  add<Lamplight>();
  auto& page = add<Scroll>();
  page.cover();
  auto& column = page.add<Column>(0.0f);
  status = &column.add<Margin>(Sides(24, 14, 24, 0)).adopt(UITheme::text_label("", 19, UITheme::MUTED));
  status->name = "Status";
  status->set_wrap(Wrap::words);
  status->set_align(Align::center);
  status->set_minimum({0, 26});
  _counter = &column.add<Box>(false, 0.0f);
  _counter->expand();
  for (std::string_view kind : KINDS)
    _tiles.push_back(&_counter->add<PackTile>(
        std::string(kind), [this, kind](bool from_stock) { open_pack(std::string(kind), from_stock); }));
  FocusGrid::grid({{_tiles[0]->buy, _tiles[1]->buy}, {_tiles[0]->stock, _tiles[1]->stock}});
  _header = &ScreenHeader::attach(*this, page, tr("shop.title"), [this] { cancelled(); });
  for (const PackTile* tile : _tiles) tile->buy->set_neighbour(Edge::top, "");  // to the header
  _collection_changes = Economy::listen([this] { refresh(); });
  refresh();
}

void ShopScreen::entered() {
  for (size_t i = 0; i < _tiles.size(); ++i) _tiles[i]->rest(static_cast<int>(i));
  _focus_waiting();
  if (Economy::signed_member()) return start(_load());
  _begin_coaching();
}

// Keys go to a pack that waits, if there is one: else their next press would buy another pack.
void ShopScreen::_focus_waiting() {
  next_frame_call([this] {
    const auto waits = [](const PackTile* one) { return !one->stock->disabled(); };
    if (const auto at = std::find_if(_tiles.begin(), _tiles.end(), waits); at != _tiles.end())
      FocusKit::grab((*at)->stock);
  });
}

Task<> ShopScreen::_load() {
  status->set_text(tr("collection.loading"));
  co_await Economy::refresh();
  const Control* const focused = Stage::get().focused();
  const bool untouched = !focused || focused == FocusKit::first_focusable();
  status->set_text("");
  refresh();
  if (untouched) _focus_waiting();
  _begin_coaching();
  Task<> reading = _read_wrappers();
  co_await reading;
}

Task<> ShopScreen::_read_wrappers() {
  if (!PackStage3D::available()) co_return;            // a flat ring shows other pictures
  while (ScreenNav::is_busy()) co_await next_frame();  // its shade lifts once frames are smooth
  for (std::string_view kind : KINDS)
    for (const PackFinish& finish : PackFinishes::for_kind(kind)) {
      Task<> reading = _read(PackModel::small_picture(finish));
      co_await reading;
    }
}

Task<> ShopScreen::_read(TextureRef wrapper) {
  if (!wrapper) co_return;
  _wrappers.push_back(wrapper);
  while (!wrapper->prepare(Texture::Pace::in_steps)) co_await next_frame();
}

void ShopScreen::_begin_coaching() {
  _coach = TutorialDirector::attach_screen(*this, "shop", [this](std::string_view target) -> Control* {
    if (target != "open_pack") return nullptr;
    const PackTile* const gift = tile(get_text(ProgressionData::tutorial(), "pack", "standard"));
    return (gift ? gift : _tiles.front())->stock;
  });
}

void ShopScreen::resized() { _counter->set_vertical(size().y > TALL * size().x); }

PackTile* ShopScreen::tile(std::string_view kind) const {
  const auto found = std::find_if(_tiles.begin(), _tiles.end(), [&](const PackTile* one) { return one->kind == kind; });
  return found == _tiles.end() ? nullptr : *found;
}

PackOpening* ShopScreen::ceremony() const { return child_as<PackOpening>("PackOpening"); }

void ShopScreen::refresh() {
  _header->refresh();
  const bool member = Economy::signed_member();
  if (!member) {
    status->set_text(tr("collection.needs_account"));
    GuestPrompt::attach(*this).back_to = SCENE;
  }
  for (PackTile* tile : _tiles) tile->refresh(member && !busy());
}

bool ShopScreen::cancelled() {
  if (!busy()) go(return_scene);  // else the pack would be paid for, and the player would never see its cards
  return true;
}

// ----- Opening

void ShopScreen::open_pack(const std::string& kind, bool from_stock) {
  if (busy()) return;
  const std::vector<PackFinish> finishes = PackFinishes::for_kind(kind);
  if (finishes.size() <= 1)
    return start(_open(kind, from_stock, PackFinishes::default_for(kind, MatchConfig::saved_card_back())));
  if (_picker) _picker->close_quietly();
  auto& picker = add<PackFinishPicker>();
  _picker = picker;
  picker.hold_until_closed = true;
  picker.chosen.connect(
      [this, kind, from_stock](const std::string& finish) { start(_open(kind, from_stock, finish)); });
  if (picker.open(kind)) return;
  picker.close_quietly();
  start(_open(kind, from_stock, ""));
}

Task<> ShopScreen::_open(std::string kind, bool from_stock, std::string finish) {
  if (_picker) _picker->set_loading(true);
  start(_read(PackStage3D::wrapper(kind, finish)));  // while the server answers
  const EconomyOutcome outcome = co_await _request.ask(Economy::open_pack(kind, from_stock));
  if (!outcome.ok) {
    if (_picker) _picker->close_quietly();
    co_return;
  }
  const Json& cards = get_list(outcome.data, "cards");
  Telemetry::track("economy", "pack_opened", {{"pack", kind}, {"from_stock", from_stock}, {"cards", cards.size()}});
  auto& opening = add<PackOpening>();
  opening.finished.connect([this, kind, from_stock] {
    if (_coach) _coach->notify("pack_opened");
    if (from_stock && Economy::packs(kind) == 0) _focus_waiting();
  });
  if (_picker) _picker->close_quietly();
  opening.open(cards, kind, finish);
}

}  // namespace qm
