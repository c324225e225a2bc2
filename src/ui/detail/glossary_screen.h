// The glossary: every term of the game by section, with a search in the chosen section. The menu opens it as a screen;
// a match or an explanation opens it over itself, as a dialog that frees itself.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "core/texts/glossary.h"
#include "ui/toolkit/screen.h"

namespace qm {

class Button;
class Column;
class DropDown;
class GlossaryRow;
class Label;
class Margin;
class Row;
class Scroll;
class TextField;

class GlossaryScreen : public Screen {
 public:
  static constexpr std::string_view SCENE = "scenes/glossary";
  static constexpr std::string_view ALL = "";  // every section
  enum class Place { screen, over_another };

  explicit GlossaryScreen(Place place = Place::screen);
  void select_section(std::string_view section);  // does nothing for an unknown section
  void show_term(const std::string& term);        // scrolls its section to the term: "battle:mana"
  void set_query(const std::string& text);
  Glossary::Entries shown_entries() const { return Glossary::filtered(section, query); }
  void go_back();
  Signal<> closed;  // only over another screen, before it is freed

  std::string section = "keywords", query;

  // Its parts
  std::map<std::string, Button*, std::less<>> section_buttons;
  TextField* search = nullptr;
  Button* back_button = nullptr;
  Scroll* scroll = nullptr;
  Label *count = nullptr, *nothing = nullptr;

  bool cancelled() override;  // empties the search first
  void early_input(InputEvent& event) override;
  void entered() override;
  void resized() override;
  void update(double dt) override;

 private:
  struct Chapter {
    Column* box;
    Label* heading;
    std::vector<GlossaryRow*> rows;  // made when they are first shown
  };
  void _build_bar(Row& bar);
  void _build_sections(Column& side);
  void _build_list(Column& list);
  void _link();
  void _scroll_by_keys(InputEvent& event);
  void _show_entries();

  const bool _embedded;
  Margin *_page = nullptr, *_side = nullptr;  // the latter: the tabs
  DropDown* _picker = nullptr;                // replaces the tabs on phones
  Label* _title = nullptr;                    // over another screen, where there is room for it
  std::vector<Control*> _tabs;                // the section buttons from top to bottom
  std::map<std::string, Chapter, std::less<>> _chapters;
};

}  // namespace qm
