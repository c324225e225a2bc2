/*
 * Moves the real buttons, not copies, between their home containers and a bar, and remembers in
 * each `Guest` what is needed to put them back. `follow` switches the bar on and off; while it is
 * on, `claim`, `refresh` and changes in a holder lead to `_take_all`, which ends in `_share_room`.
 * There the width decides which buttons stand in the row and which go into the dialog `_rest`.
 * `_send_home` undoes `_take`. The bar's own visibility is the state that `in_use` reports.
 */
#include "ui/toolkit/phone_foot.h"

#include <algorithm>
#include <cmath>

#include "base/text.h"
#include "core/i18n.h"
#include "ui/toolkit/modal.h"
#include "ui/toolkit/screen.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float MAIN_FONT = 30, RAIL = 3;
constexpr std::string_view KNOWN = "phone_foot_guest", WISH = "phone_foot_wish";

PhoneFoot::Wish wish_of(const Button& button) { return button.mark<PhoneFoot::Wish>(WISH, PhoneFoot::Wish::none); }

// The least width in which a button shows its text without breaking a word, on two lines if it has no value.
float least_width_of(const Button& button) {
  const float size = button.theme_font_size();
  const FontRef font = button.theme_font();
  float widest = 0;
  for (const std::string& word : split(button.text(), " ")) widest = std::max(widest, font->width(word, size));
  if (!button.value().empty()) widest = font->width(button.text(), size);
  // Without a value, the widest word or 56 % of the whole text counts, whichever is more: a text
  // 200 wide whose longest word is 90 needs 112 plus the padding. With a value, the whole text has
  // to fit on one line.
  widest = std::max({widest, font->width(button.text(), size) * 0.56f, font->width(button.value(), size)});
  return widest + button.theme_style("normal")->content.total().x;
}

void draw_sign(const Button& button, Canvas& canvas, PhoneFoot::Sign sign) {
  constexpr float ARM = 10, WIDTH = 4.2f;
  const Vec2 middle = button.size() / 2;
  const Color color = button.disabled() ? UITheme::MUTED : UITheme::TEXT;
  if (sign == PhoneFoot::Sign::arrow) {
    const Polygon arrow = {{ARM / 2, -ARM * 1.3f}, {-ARM * 0.7f, 0}, {ARM / 2, ARM * 1.3f}};
    canvas.polyline({middle + arrow[0], middle + arrow[1], middle + arrow[2]}, color, WIDTH, false, true);
    return;
  }
  for (const Vec2 end : {Vec2{ARM, ARM}, Vec2{ARM, -ARM}})
    canvas.polyline({middle - end, middle + end}, color, WIDTH, false, true);
}

}  // namespace

void PhoneBarStyle::draw(Canvas& canvas, const Rect& rect) const {
  constexpr Color HEAD_TOP = Color::hex("1e1846"), HEAD_LOW = Color::hex("110c29"), FOOT_TOP = Color::hex("130f2c"),
                  FOOT_LOW = Color::hex("07051a");
  constexpr Color CUT = Color::hex("07040f"), BRIGHT = Color::hex("f9d282"), GOLD = Color::hex("c99f55"),
                  DARK = Color::hex("5a3c10");
  // The rail lies on the edge towards the content: the top of the foot, the bottom of the head.
  // CUT goes one unit past it on both sides, and three strips of one unit each fill it.
  const float line = _foot ? rect.top() : rect.bottom() - RAIL;
  canvas.polygon({rect.position, {rect.right(), rect.top()}, rect.end(), {rect.left(), rect.bottom()}},
                 _foot ? std::vector<Color>{FOOT_TOP, FOOT_TOP, FOOT_LOW, FOOT_LOW}
                       : std::vector<Color>{HEAD_TOP, HEAD_TOP, HEAD_LOW, HEAD_LOW});
  canvas.rect({rect.left(), line - 1, rect.size.x, RAIL + 2}, CUT);
  canvas.rect({rect.left(), line, rect.size.x, RAIL / 3}, BRIGHT);
  canvas.rect({rect.left(), line + RAIL / 3, rect.size.x, RAIL / 3}, GOLD);
  canvas.rect({rect.left(), line + RAIL * 2 / 3, rect.size.x, RAIL / 3}, DARK);
}

// The row holds, from left to right, the growing middle, "⋯" and the golden button's place; the
// back button is later put in front. The upper padding includes RAIL, so that the buttons stay
// clear of it.
PhoneFoot::PhoneFoot() : Panel(std::make_shared<PhoneBarStyle>(true, Sides(SIDE, RAIL + 11, SIDE, 11))) {
  name = "PhoneFoot";
  set_minimum({0, HEIGHT});
  _row = &add<Row>(GAP);
  _row->fit(Fit::fill, Fit::center);
  _middle = &_row->add<Row>(GAP);
  _middle->expand(true, false);
  _more = &_row->adopt(UITheme::button("", UITheme::BUTTON_SECONDARY, [this] { _open_rest(); }));
  _more->name = "More";
  _more->set_minimum({BUTTON, BUTTON});
  _more->on_draw.connect([this](Canvas& canvas) {
    for (const float x : {-11.0f, 0.0f, 11.0f}) canvas.disc(_more->size() / 2 + Vec2{x, 0}, 3.2f, UITheme::TEXT);
  });
  _more->hide();
  _main = &_row->add<Margin>();
  // Sharing moves children of this very row, so it waits for the end of the step instead of
  // running inside the resize.
  _middle->on_resized.connect([this] { once_at_end_of_step("share", [this] { _share_room(); }); });
  hide();
}

// Call this before `follow(true)`: only a change of `follow` moves the back button into the bar.
// The sign is drawn only while the bar is in use, since at home the button has its text.
void PhoneFoot::set_back(Button& back, Sign sign) {
  _back = back, _sign = sign;
  back.on_draw.connect([this, &back](Canvas& canvas) {
    if (in_use()) draw_sign(back, canvas, _sign);
  });
}

void PhoneFoot::set_wish(Button& button, Wish wish) { button.set_mark(WISH, wish); }

void PhoneFoot::claim(Container& holder) {
  std::erase_if(_holders, [](const Ref<Container>& known) { return !known; });
  _holders.emplace_back(holder);
  holder.on_needs_changed.connect(*this, [this] {  // it may have another button now
    if (in_use()) once_at_end_of_step("take", [this] { _take_all(); });
  });
  if (in_use()) _take_all();
}

void PhoneFoot::follow(bool upright) {
  if (upright == in_use()) return;
  // The visibility has to change first, because `_share_room` does nothing while the bar is not in
  // use.
  set_visible(upright);
  if (_back) _put_back_button(upright);
  if (upright) return _take_all();
  // Lower places go home first, so that a button with place 2 finds those of 0 and 1 already there
  // and lands behind them.
  std::stable_sort(_guests.begin(), _guests.end(), [](const Guest& a, const Guest& b) { return a.place < b.place; });
  for (const Guest& guest : std::exchange(_guests, {})) _send_home(guest);
}

void PhoneFoot::refresh() {
  if (!in_use()) return;
  std::vector<Guest> stay;
  for (const Guest& guest : std::exchange(_guests, {}))
    if (guest.home && _is_open(*guest.home))
      stay.push_back(guest);
    else
      _send_home(guest);
  _guests = std::move(stay);
  _take_all();
}

// Ignores ancestors shared with the foot, which may be hidden for a moment.
bool PhoneFoot::_is_open(const Control& holder) const {
  for (const Control* at = &holder; at && !is_below(*at); at = at->parent() ? at->parent()->as_control() : nullptr)
    if (!at->visible()) return false;
  return true;
}

void PhoneFoot::_put_back_button(bool here) {
  Button& back = *_back;
  if (here) {
    // Home and index must be read before `detach`, which takes the button out of its parent. The
    // text is emptied because the sign stands in for it.
    _back_home = static_cast<Container&>(*back.parent()->as_control());
    _back_at = back.index(), _back_text = back.text(), _back_minimum = back.custom_minimum();
    _row->adopt(back.detach(), 0);
    back.set_text("");
    back.set_variation("");
    back.set_minimum({BUTTON - 8, BUTTON});
  } else if (_back_home) {
    _back_home->adopt(back.detach(), _back_at);
    back.set_text(_back_text);
    // The variation is not among the remembered values: a button that comes back is always
    // "ButtonGhost".
    back.set_variation("ButtonGhost");
    back.set_minimum(_back_minimum);
  }
}

// ---- Its guests ----

void PhoneFoot::_take_all() {
  // A guest whose home is gone is removed by `_send_home` before its entry is dropped. This comes
  // before the taking, so that an old button does not hold the golden place against its successor.
  std::erase_if(_guests, [this](const Guest& guest) {
    if (guest.button && !guest.home) _send_home(guest);
    return !guest.button || !guest.home;
  });
  for (const Ref<Container>& holder : _holders) {
    if (!holder || !_is_open(*holder)) continue;
    // Collected first, because `_take` changes the child list. Of three buttons at 0, 1 and 2,
    // taking the first would move the others to 0 and 1, and wrong places would be remembered.
    std::vector<std::pair<Button*, int>> buttons;  // with their places
    for (const auto& child : holder->children())
      if (auto* button = dynamic_cast<Button*>(child.get()); button && wish_of(*button) != Wish::stay)
        buttons.emplace_back(button, button->index());
    for (const auto& [button, place] : buttons) _take(*button, *holder, place);
  }
  _share_room();
}

// Records the button's looks before it changes them. Only one button can be golden: once `_main`
// is filled, further primary buttons go to the middle like the others.
void PhoneFoot::_take(Button& button, Container& home, int place) {
  Guest guest{button, home, place, button.custom_minimum(), 0, button.expand_x()};
  if (button.has_override("font_size")) guest.font_size = button.theme_font_size();
  const Wish wish = wish_of(button);
  const bool golden = (button.variation() == "ButtonPrimary" || wish == Wish::main) && _main->children().empty();
  if (golden)
    button.override_font_size("font_size", MAIN_FONT);
  else
    button.remove_override("font_size");
  button.set_minimum({golden ? MAIN_WIDTH : 0, BUTTON});
  button.set_wrap(Wrap::words);
  button.expand(!golden, false);
  // A button can come here many times; the mark keeps the handler from being connected again on
  // each visit.
  if (!button.has_mark(KNOWN)) {
    button.set_mark(KNOWN, true);
    button.on_pressed.connect(*this, [this, &button] {
      if (_rest && button.is_below(*_rest)) _rest->close_view();
    });
  }
  // Such a button goes to the front of the row and of `_guests`, whose order decides who is shown.
  // Of several, the one taken last stands foremost.
  const bool leads = wish == Wish::first;
  (golden ? _main : _middle)->adopt(button.detach(), leads ? 0 : -1);
  _guests.insert(leads ? _guests.begin() : _guests.end(), guest);
}

void PhoneFoot::_send_home(const Guest& guest) {
  if (!guest.button) return;
  Button& button = *guest.button;
  if (!guest.home) {  // the holder was rebuilt: its new button takes this place
    button.hide();
    _row->adopt(button.detach());
    // The row owns the hidden button until it is freed, as `detach` has left it without a parent.
    return button.free_later();
  }
  if (guest.font_size > 0)
    button.override_font_size("font_size", guest.font_size);
  else
    button.remove_override("font_size");
  button.set_minimum(guest.minimum);
  button.set_wrap(Wrap::none);
  button.expand(guest.expands, false);
  guest.home->adopt(button.detach(), guest.place);
}

// Shows as many buttons as fit, from the first one on; the others are behind "⋯".
void PhoneFoot::_share_room() {
  if (!in_use() || size().x <= 0) return;
  std::vector<Button*> shown, rest;
  Button* golden = nullptr;
  float needs = 0;
  for (const Guest& guest : _guests) {
    if (!guest.button || !guest.button->visible()) continue;
    if (guest.button->parent() == _main)
      golden = guest.button.get();
    else if (wish_of(*guest.button) == Wish::rest)
      rest.push_back(guest.button.get());
    else
      shown.push_back(guest.button.get()), needs += least_width_of(*guest.button) + GAP;
  }
  const float back = _back && _back->visible() ? BUTTON - 8 + GAP : 0;
  // Each button counts with a gap behind it, so one GAP is added back for the last. At width 720
  // with a back button this gives 720 - 16 - 81 + 12 = 635.
  const float all = size().x - 2 * SIDE - back + GAP;
  const float main = !golden ? 0 : std::clamp(all - needs - GAP, LEAST_MAIN, MAIN_WIDTH);
  if (golden) golden->set_minimum({main, BUTTON});
  const float room = all - (golden ? main + GAP : 0);
  size_t fit = shown.size();
  // "⋯" needs room itself once anything goes behind it. With 635, a golden button and four others
  // of 112 each with gap, `main` is 280 and `room` 343; 448 + 89 = 537 falls to 425 and 313, so
  // two stay.
  if (needs > room || !rest.empty())
    for (needs += BUTTON + GAP; fit > 0 && needs > room; --fit) needs -= least_width_of(*shown[fit - 1]) + GAP;
  shown.insert(shown.end(), rest.begin(), rest.end());
  _more->set_visible(fit < shown.size());
  // The dialog is made only when first needed and then kept. The loop below relies on it for each
  // index from `fit` on.
  if (fit < shown.size() && !_rest) {
    Control* screen = ancestor<Screen>();
    _rest = (screen ? screen : ancestor<Control>())->add<Modal>(ModalOptions{.least = {520, 0}});
    _rest->name = "MoreActions";
    _rest->add_head(tr("common.more"), 26);
  }
  for (size_t i = 0; i < shown.size(); ++i) {
    Container& place = i < fit ? static_cast<Container&>(*_middle) : *_rest->content;
    if (shown[i]->parent() != &place) place.adopt(shown[i]->detach());
  }
}

void PhoneFoot::_open_rest() {
  if (_rest) _rest->open_view();
}

}  // namespace qm
