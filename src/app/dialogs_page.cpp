// A page for developers: every kind of dialog that the game has, to try with mouse, keys and gamepad. Each says what
// it should do, opens others above itself and makes buttons behind itself, which must not get the focus.
#include "app/pages.h"
#include "base/platform.h"
#include "core/i18n.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/game_input.h"
#include "ui/toolkit/modal.h"
#include "ui/toolkit/screen.h"
#include "ui/toolkit/screen_header.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

struct Kind {
  const char* name;
  const char *title, *body;  // keys of texts
  ModalOptions options;
  float text_width = 0;  // least width of the text
};

const std::vector<Kind>& kinds() {
  using Cancel = ModalOptions::Cancel;
  const auto scaled = [](float width) { return TouchKit::scaled(width); };
  static const std::vector<Kind> ALL = {
      {"play", "menu.subtitle", "menu.mode_campaign_desc", {.least = {960, 0}, .cancel = Cancel::first}},
      {"board",
       "board.picker_title",
       "menu.mode_local_desc",
       {.least = {640, 0}, .layer = 10, .cancel = Cancel::first}},
      {"board-tavern",
       "board.picker_title",
       "menu.mode_local_desc",
       {.least = {640, 0}, .layer = 105, .cancel = Cancel::first}},
      {"tutorial-offer",
       "tutorial.offer_title",
       "tutorial.offer_body",
       {.layer = 110, .dark = 0.7f, .beside = false, .cancel = Cancel::never},
       scaled(520)},
      {"usage-question",
       "telemetry.consent_title",
       "telemetry.consent_body",
       {.layer = 110, .dark = 0.7f, .beside = false, .cancel = Cancel::never},
       scaled(560)},
      {"card-detail",
       "collection.title",
       "menu.mode_expedition_desc",
       {.least = {1560, 900}, .spare = {60, 40}, .cancel = Cancel::first, .also_closes = GameInput::DETAIL}},
      {"filters",
       "filter.title",
       "filter.ownership",
       {.least = {scaled(620), 0}, .spare = {}, .layer = 90, .dark = 0.6f, .place = ModalOptions::Place::right}},
      {"featured",
       "deck_list.featured",
       "menu.mode_daily_desc",
       {.least = Modal::ALL, .spare = {100, 100}, .layer = 0, .dark = 0.84f, .beside = false, .cancel = Cancel::never}},
      {"loadout",
       "loadout.character",
       "loadout.hidden_note",
       {.least = {1500, 940}, .spare = {80, 80}, .layer = 0, .dark = 0.84f, .beside = false}},
      {"convert",
       "collection.convert_title",
       "collection.convert_about",
       {.least = {scaled(460), 0}, .dark = 0.75f, .beside = false, .cancel = Cancel::never}},
      {"card-list",
       "path.reward_cards_title",
       "collection.convert_nothing",
       {.layer = 300, .cancel = Cancel::never},
       280},
  };
  return ALL;
}

std::string rules_of(const ModalOptions& options) {
  constexpr const char* CANCEL[] = {"before its widgets", "after its widgets", "never"};
  return "Layer " + std::to_string(options.layer) + " · a press beside it " +
         (options.beside ? "closes it" : "does nothing") + " · hears escape " +
         CANCEL[static_cast<int>(options.cancel)];
}

class Sample : public Modal {
 public:
  Sample(const Kind& kind, std::function<void()> make_behind, std::function<void()> open_next) : Modal(kind.options) {
    name = kind.name;
    add_head(tr(kind.title));
    _add_text(tr(kind.body), 18, UITheme::TEXT).set_minimum({kind.text_width, 0});
    _add_text(rules_of(kind.options), 16, UITheme::MUTED);
    auto& field = content->add<TextField>("", "A text field that empties itself on escape");
    field.on_input.connect([&field](InputEvent& event) {
      if (field.text().empty() || !GameInput::is_cancel(event)) return;
      field.set_text("");
      event.take();
    });
    auto& buttons = content->add<Flow>(12.0f, 12.0f);
    buttons.adopt(UITheme::button("New button behind", UITheme::BUTTON_SECONDARY, std::move(make_behind)));
    buttons.adopt(UITheme::button("Another above", UITheme::BUTTON_SECONDARY, std::move(open_next)));
    _done = &buttons.adopt(UITheme::button(tr("loadout.done"), UITheme::BUTTON_PRIMARY, [this] { close_view(); }));
    for (const auto& button : buttons.children()) button->as_control()->set_minimum({180, 48});
  }

 protected:
  Control* first_focus() override { return _done; }

 private:
  Label& _add_text(std::string text, float size, Color color) {
    Label& label = content->adopt(UITheme::text_label(std::move(text), size, color));
    label.set_wrap(Wrap::words);
    return label;
  }
  Button* _done;
};

class DialogsPage : public Screen {
 public:
  DialogsPage() {
    dress();
    auto& page = add<Scroll>();
    page.cover();
    _list = &page.add<Margin>(Sides(24)).add<Flow>(16.0f, 16.0f);
    for (size_t i = 0; i < kinds().size(); ++i) _add_button(kinds()[i].name, [this, i] { _open(i); });
    ScreenHeader::attach(*this, page, tr("collection.title"), [] {}).add_action(tr("common.glossary"), [] {});
    const std::string wished = option("--dialog");
    for (size_t i = 0; i < kinds().size(); ++i)
      if (wished == kinds()[i].name) next_frame_call([this, i] { _open(i); });
  }

 private:
  Button& _add_button(std::string text, std::function<void()> pressed) {
    Button& button = _list->adopt(UITheme::button(std::move(text), UITheme::BUTTON_SECONDARY, std::move(pressed)));
    button.set_minimum({220, 64});
    return button;
  }
  void _open(size_t index) {
    auto& sample = add<Sample>(
        kinds()[index], [this] { FocusKit::grab(&_add_button("made behind", nullptr)); },
        [this, index] { _open((index + 1) % kinds().size()); });
    sample.closed.connect([&sample] { sample.free_later(); });
    sample.open_view();
  }
  Flow* _list;
};

std::unique_ptr<Control> make_dialogs_page() { return std::make_unique<DialogsPage>(); }

const AddPages DIALOGS_PAGES{
    {"dialogs", "a dialog with the settings of each that the game has; --dialog NAME opens one", make_dialogs_page, 1},
};

}  // namespace
}  // namespace qm
