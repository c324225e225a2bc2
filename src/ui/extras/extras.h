// Makes the parts around a match. To add one, derive a class from its empty form (ui/battle/battle_extras.h), define
// its function below in the same source file, and call that in extras.cpp. A part that isn't made there keeps its empty
// form, and its function may stay undefined.
#pragma once

#include <memory>

#include "ui/battle/battle_extras.h"

namespace qm {

void fill_extras(BattleExtras& extras);  // for `BattleView::fill_extras`

std::unique_ptr<IntroPart> make_intro(Battle& battle);
std::unique_ptr<ObjectivesPart> make_objectives(Battle& battle);
std::unique_ptr<EssencePart> make_essence(Battle& battle);
std::unique_ptr<HistoryPart> make_history(Battle& battle);
std::unique_ptr<SettingsPart> make_settings(Battle& battle);
std::unique_ptr<DetailPart> make_detail(Battle& battle);
std::unique_ptr<TutorialPart> make_tutorial(Battle& battle);
std::unique_ptr<OnlinePart> make_online(Battle& battle);
std::unique_ptr<CursorPart> make_cursor(Battle& battle);
std::unique_ptr<ResultPart> make_result(Battle& battle);
std::unique_ptr<ReportPart> make_reports(Battle& battle);

}  // namespace qm
