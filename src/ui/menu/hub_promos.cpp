/*
 * Builds the column of notice cards beside the menu from the player's current missions and ranked
 * record. `HubPromos::fill` throws the old cards away and adopts new ones, so nothing here updates
 * a card in place. Each card is a `Promo`, a button that is filled from top to bottom by calls
 * such as `add_kicker` and `add_title`, and then either leads to a scene or is turned off as an
 * announcement. The card names have to stay the same between rebuilds, because focus is restored
 * by name.
 */
#include "ui/menu/hub_promos.h"

#include <algorithm>

#include "cardkit/livery.h"
#include "cardkit/stones.h"
#include "core/i18n.h"
#include "core/player/economy.h"
#include "core/player/reward_texts.h"
#include "ui/detail/ranked_ui.h"
#include "ui/menu/main_menu.h"
#include "ui/toolkit/display_name.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/progress_ui.h"
#include "ui/toolkit/touch_hub.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_motion.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr Color LOCKED{0.62f, 0.66f, 0.86f};
constexpr float PAD_X = 22, PAD_Y = 14;
constexpr float SPARE = 60;  // added to each notice's minimum height when the column shares out its space

// The size is scaled here, so callers pass unscaled sizes; the mark records that this has been
// done.
Label& add_label(Node& parent, std::string text, float size, Color color, int weight = 600) {
  Label& label = parent.adopt(UITheme::text_label(std::move(text), TouchKit::scaled_whole(size), color, weight));
  label.set_mark(TouchHub::FONT_SCALED, true);
  return label;
}

Label& add_paragraph(Node& parent, std::string text, float size, Color color) {
  Label& label = add_label(parent, std::move(text), size, color);
  label.set_wrap(Wrap::words);
  return label;
}

// The announced packs, as an ink drawing in the corner of their notice
class InkedPacks : public Control {
 public:
  // Pictures belong to this control as children; `_packs` merely points at them for `resized`.
  explicit InkedPacks(int count) : _count(count) {
    pointer = Pointer::ignore;
    clip = Clip::rect;
    for (int i = 0; i < count; ++i) {
      auto& pack = add<PictureBox>(Texture::load(i == 0 ? "assets/ui/progress/reward_collection.png"
                                                        : "assets/ui/progress/reward_standard.png"));
      pack.material = Fx::material("figure");
      constexpr Color INKS[] = {Color::hex("080612"), Color::hex("17143a"), Color::hex("23204e"), Color::hex("343168"),
                                Color::hex("5552a0")};
      for (size_t ink = 0; ink < std::size(INKS); ++ink) pack.material->set("ink_" + std::to_string(ink), INKS[ink]);
      pack.material->set("inked", 1.0f);
      // Without shaders the inks have no effect, so a dark tint stands in for the drawing.
      if (!Fx::shaders_on()) pack.tint = {0.2f, 0.18f, 0.36f};
      _packs.push_back(&pack);
    }
  }
  void resized() override {
    constexpr Vec2 PACK{92, 132};
    for (int i = 0; i < _count; ++i) {
      // Counts from the corner: the last pack has 0 and lies nearest to it, on top. With two packs
      // the first has 1 and sits 62 further left and 8 lower.
      const float back = static_cast<float>(_count - 1 - i);
      // At `back` 0 the pack's top is 86 above the lower edge, so 46 of its 132 hang out and are
      // cut off by `clip`.
      _packs[i]->set_rect({size() - Vec2(PACK.x + 4 + 62 * back, PACK.y - 46 - 8 * back), PACK});
      _packs[i]->set_pivot(PACK / 2);
      _packs[i]->set_rotation(back > 0 ? -0.1f : 0.07f);
    }
  }

 private:
  const int _count;
  std::vector<PictureBox*> _packs;
};

// One notice, hanging from a stud. Its contents ignore the pointer, so that all of it is one button.
class Promo : public Button {
 public:
  Promo(const char* own_name, Color rim, float least) : _rim(rim), _least(TouchKit::scaled(least)) {
    name = own_name;
    // Cards share the column by these weights. Unscaled they are 238 for missions, 220 for ranked
    // and 164 for each announcement, so missions get 238 of 786, about 30%.
    expand(true, true).set_stretch(_least + TouchKit::scaled(SPARE));
    const std::string_view look = PanelArt::look_for(rim);
    const auto face = [look](Color tint) { return PanelArt::style("panel", look, "normal", {}, tint); };
    override_style("normal", face({1, 1, 1}));
    override_style("hover", face({1.16f, 1.14f, 1.1f}));
    for (const char* pressed : {"pressed", "hover_pressed"}) override_style(pressed, face({0.86f, 0.86f, 0.9f}));
    override_style("disabled", face({0.82f, 0.82f, 0.88f}));
    override_style("focus", UITheme::focus_box());
    // Drawn on the card's own canvas at its upper edge, so the upper half of the stud stands out
    // above the card.
    on_draw.connect([this](Canvas& canvas) {
      Facets facets(canvas);
      Stones::diamond(facets, {size().x / 2, 0}, 9, Livery::gold());
    });
    const float x = TouchKit::scaled_whole(PAD_X), y = TouchKit::scaled_whole(PAD_Y);
    _layer = &add<Margin>(Sides(x, y, x, y));
    _layer->cover();
    content = &_layer->add<Column>(TouchKit::scaled_whole(3));
    // The text can change its needs after the card was built, for example when a label wraps; the
    // card then has to follow.
    _layer->on_needs_changed.connect(*this, [this] { _grow(); });
  }
  // A new width wraps the texts differently, so the needed height is worked out again.
  void resized() override { _grow(); }

  // The line above the title, with a symbol at its end
  void add_kicker(const char* text, std::string_view sign) {
    constexpr float SIGN = 32;
    add_label(*content, upper(tr(text)), 14, _rim.lightened(0.25f), 700);
    // The symbol is a child of the card, not of the column, so it takes no line of its own. Its
    // box is 60 wide and ends `PAD_X` from the right edge.
    Label& mark = adopt(DisplayName::make(std::string(sign), SIGN, _rim.with_alpha(0.85f)));
    mark.override_number("outline_size", 0);
    mark.pin({1, 0}, {-PAD_X - 60, PAD_Y - 6, 60, SIGN});
    mark.set_align(Align::end, Align::center);
  }
  void add_title(const char* text, float size) {
    Label& title = content->adopt(DisplayName::make(tr(text), size, Color(1, 1, 1).mixed(_rim.lightened(0.3f), 0.3f)));
    title.name = "PromoTitle";
    title.set_align(Align::begin, Align::center);
    title.set_wrap(Wrap::words);
  }
  void add_call(const char* text) {
    Label& call = add_label(*content, tr(text) + "  ›", 15, _rim.lightened(0.22f), 700);
    call.set_align(Align::end);
  }
  // `scene` is kept as a view and `menu` as a reference until the press, so both must outlive the
  // card. String literals do.
  void leads_to(MainMenu& menu, std::string_view scene) {
    cursor = Cursor::hand;
    set_mark("scene", std::string(scene));
    on_pressed.connect([&menu, scene] {
      // The way back is set before the menu leaves, so the new scene finds it in place.
      ScreenNav::set_return(scene, MainMenu::SCENE);
      menu.go(scene);
    });
    UIMotion::attach(*this);
  }
  // Turns the card into a notice that can't be pressed or focused. Call it after the title, since
  // it appends the note and the chip to the same column.
  void announce(int packs, const char* note) {
    set_disabled(true);
    focus_mode = FocusMode::none;
    auto& ink = add<InkedPacks>(packs);
    ink.cover({8, 8, 8, 8});
    ink.move_to(0);  // below the words
    add_paragraph(*content, tr(note), 14, UITheme::TEXT.darkened(0.15f));
    // Takes up the free height and so pushes the chip to the bottom of the card.
    content->add<Spacer>(Vec2(), true);
    Panel& chip = content->adopt(ProgressUI::chip(tr("menu.hub_coming_soon"), _rim, false, 14));
    chip.name = "ComingSoon";
    chip.fit(Fit::begin, Fit::center);
  }

  Column* content;

 private:
  // The contents sit in a layer that covers the card, so their height is handed on here as the
  // card's own minimum. `_least` keeps cards with little text from shrinking.
  void _grow() { set_minimum({0, std::max(_least, _layer->minimum_height(size().x))}); }  // for longer texts
  const Color _rim;
  const float _least;
  Margin* _layer;
};

// ---- Missions ----

struct Progress {
  int64_t done = 0, target = 0;
};
// Adds up all objectives that have a target: 3 of 5 and 1 of 1 give 4 of 6. Objectives without a
// positive target are left out together with their progress; if none counts, `target` stays 0 and
// the caller shows no bar.
Progress progress_of(const Json& mission) {
  Progress sum;
  for (const Json& objective : get_list(mission, "objectives"))
    if (const int64_t target = get_int(objective, "target"); target > 0)
      sum.target += target, sum.done += get_int(objective, "progress");
  return sum;
}

void add_reward(Column& in, const Json& reward) {
  auto& row = in.add<Row>(TouchKit::scaled_whole(14));
  const Color kind = ProgressUI::reward_color(reward);
  // The kind of reward is told by its color, so `GOLD` and `DUST` must stay different from each
  // other and from the colors of other rewards. Those get the chip without a picture.
  const bool coins = kind == ProgressUI::GOLD, dust = kind == ProgressUI::DUST;
  if (coins || dust)
    row.add<PictureBox>(
           Texture::load(coins ? "assets/ui/progress/reward_gold.png" : "assets/ui/progress/reward_dust.png"))
        .set_minimum({54, 58});
  Panel& chip = row.adopt(ProgressUI::reward_chip(reward, 15));
  chip.name = "MissionPreviewReward";
  chip.fit(Fit::begin, Fit::center);
}

std::unique_ptr<Promo> missions_card(MainMenu& menu) {
  auto card = std::make_unique<Promo>("HubMissions", UITheme::REWARD, 178);
  card->leads_to(menu, "scenes/missions_screen");
  card->add_kicker("menu.hub_kicker_daily", "✦");
  card->add_title("menu.hub_promo_daily", 23);
  Column& content = *card->content;
  content.set_gap(TouchKit::scaled_whole(7));
  content.add<Spacer>(Vec2(0, 2));
  // `mission` is a copy that lives through both branches, so the references taken from it below
  // stay valid.
  if (const Json mission = HubPromos::preview_mission(); mission.empty()) {
    add_paragraph(content, tr(Economy::signed_member() ? "menu.tavern_no_missions" : "menu.tavern_sign_in"), 14,
                  UITheme::TEXT.darkened(0.15f))
        .name = "MissionPreviewNote";
  } else {
    add_paragraph(content, mission_title(mission), 16, UITheme::TEXT).name = "MissionPreviewTitle";
    if (const auto [done, target] = progress_of(mission); target > 0) {
      auto& row = content.add<Row>(12.0f);
      row.adopt(ProgressUI::bar(UITheme::REWARD, static_cast<double>(done), static_cast<double>(target), 12))
          .expand(true, false);
      add_label(row, fill("%d / %d", {done, target}), 15, UITheme::TEXT);
    }
    // The preview has room for one reward, so it shows the first of the list.
    if (const Json& rewards = get_list(mission, "rewards"); !rewards.empty()) add_reward(content, rewards[0]);
  }
  content.add<Spacer>(Vec2(), true);
  card->add_call("missions.title");
  return card;
}

// ---- The ranked season ----

void add_standing(Column& in, Color color, bool unlocked) {
  const Json& record = Economy::ranked;
  const Json& rank = get_record(record, "rank");
  Label& rank_name = in.adopt(DisplayName::make(unlocked ? RankedUI::rank_name(rank) : tr("menu.hub_ranked_unranked"),
                                                22, unlocked ? color.lightened(0.18f) : UITheme::MUTED));
  rank_name.name = "HubRankedName";
  rank_name.set_align(Align::begin, Align::center);
  if (!unlocked) {
    add_paragraph(in,
                  Economy::signed_member() ? tr("menu.hub_ranked_level_n", get_int(record, "unlockLevel", 5))
                                           : tr("menu.hub_ranked_sign_in"),
                  14, UITheme::MUTED);
    return;
  }
  add_paragraph(in, RankedUI::progress_text(rank, get_int(record, "pointsPerDivision", 100)), 14, UITheme::MUTED);
  std::string matches = tr("ranked.record_n_n", get_int(record, "wins"), get_int(record, "losses"));
  // Puts wins and losses on two lines. The separator is 4 bytes in UTF-8, as the dot takes two and
  // each space one; a translation without it stays on one line.
  if (const size_t dot = matches.find(" · "); dot != std::string::npos) matches.replace(dot, 4, "\n");
  add_label(in, matches, 14, color.lightened(0.1f));
}

std::unique_ptr<Promo> ranked_card(MainMenu& menu) {
  constexpr float EMBLEM = 62, QUILLS = 0.55f;  // these reach past the emblem on both sides
  const Json& rank = get_record(Economy::ranked, "rank");
  const bool unlocked = get_bool(Economy::ranked, "unlocked");
  const Color color = RankedUI::tier_color(get_text(rank, "tier", "bronze"));
  auto card = std::make_unique<Promo>("HubRanked", unlocked ? color : LOCKED, 160);
  card->leads_to(menu, "scenes/ranked_screen");
  card->add_kicker("ranked.title", "⚔");
  const float width = TouchKit::scaled(EMBLEM);
  // The gap must hold the quills: 62 * 0.55 + 10 is about 44 at scale 1.
  auto& row = card->content->add<Row>(width * QUILLS + 10);
  row.expand(true, true);
  // An empty first item makes the row put the same gap before the emblem, which gives the quills
  // room on the left too.
  row.add<Spacer>(Vec2());
  // Without a rank the emblem still needs a tier and a division to draw.
  const Json none = {{"tier", "bronze"}, {"division", 4}};
  row.adopt(RankedUI::emblem(rank.empty() ? none : rank, width, unlocked)).fit(Fit::fill, Fit::center);
  auto& lines = row.add<Column>(0.0f);
  lines.expand(true, false).fit(Fit::fill, Fit::center);
  add_standing(lines, color, unlocked);
  card->add_call("menu.hub_ranked_hint");
  return card;
}

// ---- What is still to come ----

std::unique_ptr<Promo> announcement(const char* name, const std::string& key, const char* kicker, Color rim,
                                    std::string_view sign, int packs) {
  auto card = std::make_unique<Promo>(name, rim, 104);
  card->add_kicker(kicker, sign);
  card->add_title(("menu.hub_promo_" + key).c_str(), 19);
  card->announce(packs, ("menu.hub_promo_" + key + "_note").c_str());
  return card;
}

}  // namespace

// Goes through the wishes from best to least and searches the whole list for each. A daily mission
// in progress thus wins even when another assigned one stands before it. A completed mission comes
// next, then whatever isn't claimed yet.
Json HubPromos::preview_mission() {
  const Json& missions = get_list(Economy::missions, "missions");
  const auto is = [](const Json& mission, std::string_view state) { return get_text(mission, "state") == state; };
  const std::function<bool(const Json&)> wishes[] = {
      [&](const Json& one) { return get_text(one, "distribution") == "DAILY" && is(one, "ASSIGNED"); },
      [&](const Json& one) { return is(one, "ASSIGNED"); }, [&](const Json& one) { return is(one, "COMPLETED"); },
      [&](const Json& one) { return !is(one, "CLAIMED"); }};
  for (const auto& wish : wishes)
    if (const auto found = std::find_if(missions.begin(), missions.end(), wish); found != missions.end()) return *found;
  // The empty object is what `missions_card` takes as the sign to show its note instead.
  return Json::object();
}

void HubPromos::fill(MainMenu& menu, Column& column) {
  // The name must be read before `clear`, which removes the card that has the focus.
  std::string focused;
  for (const auto& child : column.children())
    if (const Control* card = child->as_control(); card && card->has_focus()) focused = card->name;
  column.clear();
  column.adopt(missions_card(menu));
  column.adopt(ranked_card(menu));
  column.adopt(announcement("HubPass", "pass", "menu.hub_kicker_featured", UITheme::ACCENT, "★", 1));
  column.adopt(announcement("HubNews", "news", "menu.hub_kicker_new", UITheme::HIGHLIGHT, "◆", 2));
  for (Button* card : column.all<Button>())
    for (const auto& part : card->children()) part->as_control()->set_pointer_below(Pointer::ignore);
  // Focus is taken back only if a card had it before, so a rebuild doesn't pull it from elsewhere
  // in the menu.
  if (Button* again = focused.empty() ? nullptr : column.find_as<Button>(focused)) FocusKit::grab(again);
}

}  // namespace qm
