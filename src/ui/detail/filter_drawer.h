// The drawer with the filters of a card list. It changes the filters of its host, which applies them to its list on
// `changed`. Hosts put their own rows at the top of `body`.
#pragma once

#include <functional>
#include <string>

#include "core/catalogue/card_db.h"
#include "core/catalogue/card_filters.h"
#include "ui/toolkit/modal.h"

namespace qm {

class FilterDrawer : public Modal {
 public:
  static constexpr float WIDTH = 620, PHONE_WIDTH = 690;        // a phone's chips are larger
  static constexpr std::string_view FILTER_KEY = "filter_key";  // mark on each chip: what it stands for

  // The filters belong to the host and outlive the drawer. `catalogue`: the cards of the list, whose families and
  // keywords are offered. `on_clear`: resets the host's own choices.
  FilterDrawer(CardFilters& filters, const Cards& catalogue, std::function<void()> on_clear = nullptr);

  void clear_all();
  void press_chip(std::string_view row, std::string_view key);  // shows a choice that was made elsewhere
  Signal<> changed;
  CardFilters& filters;
  Column* body;
  Column* rows;  // the drawer's own, below those of the host
  Button* clear_button;

  // Adds a row of chips under a heading; hosts use it too. The row's name is `Filter_` and the last part of the title's
  // key.
  static Flow& add_row(Column& in, const std::string& title_key);
  static Button& add_chip(Flow& row, const std::string& key, std::string text, bool on, bool exclusive,
                          std::function<void(bool on)> pressed);

 protected:
  Control* first_focus() override;

 private:
  struct Choice {
    std::string key, text;
  };
  using Choices = std::vector<Choice>;
  void _build_rows();
  void _one_of(const std::string& title, const Choices& choices, const std::string& now,
               std::function<void(const std::string&)> choose);
  void _any_of(const std::string& title, const Choices& choices, CardFilters::Ids& chosen);

  const Cards _catalogue;
  const std::function<void()> _on_clear;
};

}  // namespace qm
