/*
 * Finds or creates the one manager, and asks the social service for its token at each login query,
 * so no copy of the login state can become outdated.
 */
#include "game/app/services/facebook_manager.h"

#include "services/services.h"
#include "world/object.h"
#include "world/world.h"

COMPONENT(FacebookManager, Component)

FacebookManager& FacebookManager::Instance() {
    static Ref<FacebookManager> instance;
    if (!instance) instance = World::Current().Find<FacebookManager>();
    if (!instance) {
        Ref<Object> object = Object::Create("_FacebookManager");
        object->Survive();
        instance = object->Add<FacebookManager>();
    }
    return *instance;
}

bool FacebookManager::IsLoggedIn() const { return Services::Get().social->Token().has_value(); }

std::string FacebookManager::FacebookID() const {
    const std::optional<SocialToken> token = Services::Get().social->Token();
    return token ? token->userId : "";
}

// The completion runs before this method returns, so callers must be ready for the answer when
// they call.
void FacebookManager::GetFriendList(std::function<void(bool)> completion) {
    if (completion) completion(true);
}
