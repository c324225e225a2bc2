// What the dialogs share in which the player picks something.
#pragma once

#include <memory>
#include <string>

#include "scene/widgets.h"

namespace qm {

// One of several choices: it stays lit while it is the chosen one, which its owner says with `set_pressed`.
std::unique_ptr<Button> choice_button(std::string text = "");

// A button that holds controls instead of a text. They let the pointer through, and it is never too low for them.
void fill_button(Button& button, Control& content, const Sides& margin, float least_height);

// The title of a part of a dialog, over a line that fades out.
std::unique_ptr<Column> part_title(std::string text);

}  // namespace qm
