// A screen with a card detail on it, without a display.
#pragma once

#include "ui/detail/card_detail.h"
#include "ui/toolkit/play.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

class DetailTest : public PlayTest {
 protected:
  explicit DetailTest(bool motion = false) : PlayTest(motion) {
    ScreenNav::show(std::make_unique<Control>());
    ScreenNav::current()->cover();
    ScreenNav::current()->set_theme(UITheme::make());
    detail = &ScreenNav::current()->add<CardDetail>();
    stage.settle();
  }
  ~DetailTest() override { CardDetail::collection_part = nullptr; }

  static Cards cards(std::initializer_list<const char*> names) {
    Cards list;
    for (const char* name : names) list.push_back(CardDB::card_named(name));
    return list;
  }
  std::string position() const { return detail->find_as<Label>("Position")->text(); }
  void expect_text(const std::string& text) const {
    EXPECT_NE(detail->plain_text().find(text), std::string::npos) << "missing: " << text << "\n"
                                                                  << detail->plain_text();
  }
  void expect_no_text(const std::string& text) const {
    EXPECT_EQ(detail->plain_text().find(text), std::string::npos) << detail->plain_text();
  }

  CardDetail* detail;
};

}  // namespace qm
