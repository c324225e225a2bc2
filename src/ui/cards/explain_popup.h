// Shows glossary entries: as tooltips of controls, and in the popup that opens when such a control is clicked.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/texts/explain.h"
#include "ui/toolkit/modal.h"

namespace qm {

class ExplainPopup : public Modal {
 public:
  static constexpr std::string_view GROUP = "explain_popup";
  static constexpr std::string_view CLICK_META = "explain_click";  // marks a control whose click opens its first term

  // Terms of a control
  static void register_terms(Control& control, const Terms& terms);
  static Terms keys_of(const Control* control);
  // One term: its tooltip and, with `click`, the popup. Attaching again replaces the term.
  static void attach(Control& control, const std::string& term, std::string_view prefix = "", bool click = true);
  // Opens the term in the popup of the screen around `from`, which is made when it is missing.
  static void open(const std::string& term, const Node* from);

  // Tooltips made on demand, inside the theme's frame
  static std::unique_ptr<Control> rich_tooltip(const std::string& bbcode, float least_width = 0);  // 0: the usual width
  static std::unique_ptr<Control> panel_tooltip(const std::vector<std::string>& blocks);           // a box for each

  // The popup
  ExplainPopup();
  void show_entry(const std::string& term);
  std::string current;
  // Its button asks for the glossary at the section of the entry shown. Without a listener it opens over the screen.
  Signal<const std::string&> glossary_requested;
  static inline void (*open_glossary)(Node& screen, const std::string& term) = nullptr;  // set by the glossary

  void early_input(InputEvent& event) override;

 protected:
  Control* first_focus() override { return _close; }

 private:
  Label *_title, *_kind, *_body, *_example;
  Button *_glossary, *_close;
};

}  // namespace qm
