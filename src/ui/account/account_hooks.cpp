#include "ui/account/account_hooks.h"

#include "base/json.h"
#include "core/player/economy.h"
#include "platform/auth_service.h"
#include "ui/account/name_prompt.h"
#include "ui/menu/menu_hooks.h"
#include "ui/toolkit/screen_header.h"

namespace qm {

void install_account_hooks() {
  ScreenHeader::account_name = [] {
    return AuthService::account_id().empty() ? "" : get_text(AuthService::profile, "username");
  };
  MenuHooks::name_prompt = [](std::function<void()> confirmed) -> std::unique_ptr<Control> {
    auto prompt = std::make_unique<NamePrompt>();
    prompt->confirmed.connect(std::move(confirmed));
    return prompt;
  };
}

}  // namespace qm
