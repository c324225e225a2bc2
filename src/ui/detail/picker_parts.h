// Parts shared by the dialogs in which the player chooses something.
#pragma once

#include <memory>
#include <string>

#include "scene/widgets.h"

namespace qm {

// A button for one of several choices. Its owner lights the chosen one with `set_pressed`.
std::unique_ptr<Button> choice_button(std::string text = "");

// Fills a button with controls instead of a text. They ignore the pointer, and the button is always high enough for
// them.
void fill_button(Button& button, Control& content, const Sides& margin, float least_height);

// The title of a part of a dialog, over a line that fades out.
std::unique_ptr<Column> part_title(std::string text);

}  // namespace qm
