#include "ui/packs/reward_rows.h"

#include <algorithm>

#include "core/i18n.h"
#include "core/player/pack_finishes.h"
#include "core/player/progression_data.h"
#include "ui/detail/item_texts.h"
#include "ui/packs/pack_art.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/progress_ui.h"
#include "ui/toolkit/text_line.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_motion.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr LineLook ROW_TEXT{.weight = 700, .across = Align::center};
constexpr float LETTERS = 18, PACK = 150;

Tween& fill_bar(ProgressBar& bar, Tween& tween, double seconds, float from, float to) {
  return tween.each(seconds, from, to, [&bar](float now) { bar.set_value(now); });
}

// A few pictures over each other, the foremost in the lowest row.
class Heap : public Control {
 public:
  Heap(TextureRef picture, int64_t amount)
      : _picture(std::move(picture)),
        _rows(amount < 10   ? 1
              : amount < 60 ? 2
                            : 3) {
    pointer = Pointer::ignore;
    set_minimum(Vec2(SIDE, SIDE) + Vec2(APART, RISE) * static_cast<float>(_rows - 1));
    fit(Fit::center, Fit::fill);
  }
  void draw(Canvas& canvas) override {
    if (!_picture) return;
    for (int row = _rows - 1; row >= 0; --row)
      for (int i = 0; i < _rows - row; ++i) {
        const float x = size().x / 2 + (static_cast<float>(i) - static_cast<float>(_rows - row - 1) / 2) * APART;
        canvas.picture(_picture, {x - SIDE / 2, size().y - SIDE - static_cast<float>(row) * RISE, SIDE, SIDE});
      }
  }

 private:
  static constexpr float SIDE = 52, APART = 42, RISE = 27;
  const TextureRef _picture;
  const int _rows;
};

std::unique_ptr<Column> thing() {
  auto column = std::make_unique<Column>(12.0f);
  column->set_align(Align::end);
  return column;
}

}  // namespace

// ----- Bars

std::unique_ptr<Control> level_row(const RewardDelta& delta) {
  const auto per =
      static_cast<float>(std::max<int64_t>(1, get_int(ProgressionData::config("account"), "xp_per_level", 100)));
  const auto share = [&](int64_t xp) { return static_cast<float>(xp % static_cast<int64_t>(per)) / per; };
  const float from = share(delta.xp_from), end = share(delta.xp_from + delta.xp);

  auto column = std::make_unique<Column>(6.0f);
  column->name = "Level";
  auto& head = column->add<Row>(10.0f);
  Label& caption = add_line(head, tr("rewards.level_n", delta.level_from), 21, UITheme::TEXT, ROW_TEXT);
  caption.name = "Caption";
  caption.expand(true, false);
  add_line(head, tr("rewards.xp_n", delta.xp), LETTERS, UITheme::TEXT, ROW_TEXT).name = "Xp";
  ProgressBar& bar = column->adopt(ProgressUI::plain_bar(UITheme::ACCENT.lightened(0.55f)));
  bar.name = "Bar";
  bar.set_minimum({0, 20});
  // The gain is the light part of the bar; after a new level the bar has no other part.
  ProgressBar& before = bar.adopt(ProgressUI::plain_bar(UITheme::ACCENT));
  before.override_style("background", std::make_shared<EmptyStyle>());
  before.cover();
  before.set_value(from);
  if (!UIMotion::enabled()) {
    before.set_visible(delta.level_to == delta.level_from);
    bar.set_value(end);
    caption.set_text(tr("rewards.level_n", delta.level_to));
    return column;
  }
  bar.set_value(from);
  Tween& filling = tween(bar).wait(0.6);
  for (int level = delta.level_from + 1; level <= delta.level_to; ++level) {
    fill_bar(bar, filling, 0.5, level == delta.level_from + 1 ? from : 0, 1).curve(Curve::cubic_in_out);
    filling.call([&bar, &before, &caption, level] {
      before.hide();
      caption.set_text(tr("rewards.level_up_n", level));
      caption.override_color("font_color", UITheme::ACCENT);
      caption.display().pivot = {0, 0.5f};
      tween(caption).from_to(0.35, zoom_of(caption), Vec2(1.3f, 1.3f), Vec2(1, 1)).curve(Curve::back_out);
      tween(bar).from_to(0.4, tint_of(bar), Color(1.8f, 1.6f, 1), Color(1, 1, 1));
      bar.set_value(0);
    });
  }
  fill_bar(bar, filling, 0.6, delta.level_to > delta.level_from ? 0 : from, end).curve(Curve::cubic_out);
  return column;
}

std::unique_ptr<Control> mastery_row(const RewardDelta::Mastery& gain) {
  const bool narrow = TouchKit::is_upright_phone();
  const float name_width = narrow ? 188 : 210, bar_width = narrow ? 72 : 100;
  const Json& steps = get_list(ProgressionData::config("mastery"), "level_xp");
  const auto step = [&](int at) { return steps.empty() ? 100 : steps[at].get<int64_t>(); };
  const int last = std::max(0, static_cast<int>(steps.size()) - 1);
  const int64_t floor = gain.level_to <= 0 ? 0 : step(std::min(gain.level_to - 1, last));
  const int64_t top = std::max(step(std::min(gain.level_to, last)), floor + 1);
  const int64_t target = std::clamp(gain.xp_to, floor, top);
  const auto share = [&](int64_t xp) { return static_cast<float>(xp - floor) / static_cast<float>(top - floor); };

  auto row = std::make_unique<Row>(12.0f);
  row->name = "Mastery";
  Label& name = add_line(*row, ItemTexts::display_name(gain.item), LETTERS, UITheme::TEXT, ROW_TEXT);
  name.set_minimum({name_width, 0});
  name.set_clip_text(true);
  const bool known = ProgressionData::has_item(gain.item);
  ProgressBar& bar = row->adopt(
      ProgressUI::plain_bar(known ? ItemTexts::rarity_color(ProgressionData::rarity_of(gain.item)) : UITheme::GOOD));
  bar.name = "Bar";
  bar.set_minimum({bar_width, 14});
  bar.fit(Fit::fill, Fit::center);
  bar.set_value(share(target));
  if (UIMotion::enabled()) {
    const float from = share(std::max(floor, target - gain.xp));
    bar.set_value(from);
    fill_bar(bar, tween(bar).wait(0.4), 0.8, from, share(target)).curve(Curve::cubic_in_out);
  }
  add_line(*row, tr("rewards.xp_n", gain.xp), LETTERS, UITheme::MUTED, ROW_TEXT);
  if (gain.level_to > gain.level_from)
    add_line(*row, tr("rewards.mastery_up_n", gain.level_to), LETTERS, UITheme::ACCENT, ROW_TEXT).name = "MasteryUp";
  return row;
}

// ----- Things

std::unique_ptr<Control> heap_of(std::string_view icon, int64_t amount, const char* key, Color color) {
  auto column = thing();
  column->add<Heap>(PanelArt::icon(icon), amount);
  Label& number = add_line(*column, tr(key, amount), 24, color, ROW_TEXT);
  number.name = "Number";
  number.set_align(Align::center);
  if (UIMotion::enabled()) {
    number.set_minimum({number.minimum_size().x, 0});  // it stays where it is while it counts
    number.set_mark(UIMotion::COUNT_MARK, 0);
    number.next_frame_call(
        [&number, amount, key] { UIMotion::count_to(number, static_cast<int>(amount), tr(key), 0.9); });
  }
  return column;
}

std::unique_ptr<Control> pack_thing(const std::string& kind, int count) {
  auto column = thing();
  auto& pack = column->add<PackView>(kind, PackFinishes::kind_default(kind));
  pack.words->hide();
  pack.set_minimum({PACK * 0.64f, PACK});
  pack.fit(Fit::center, Fit::fill);
  add_line(*column, tr("rewards.packs_n_s", count, PackView::name_of(kind)), 21, UITheme::ACCENT, ROW_TEXT)
      .set_align(Align::center);
  return column;
}

}  // namespace qm
