// Shows the players' badges, and the buttons for helping teammates.
#pragma once
#include <array>
#include <functional>
#include <vector>

#include "audio/audio.h"
#include "game/foundation/mono_singleton.h"
#include "ui/label.h"
#include "ui/sprite.h"

class ClipPlayer;
class NetworkPlayer;
class UIIngameProfile;

class PanelIngameProfile : public MonoSingleton<PanelIngameProfile> {
public:
    struct ButtonHelp {
        Ref<Object> root, button, effect;  // `effect` is shown while the button is held
        Ref<ClipPlayer> arm;
        Maybe<Sprite> gauge;
        Ref<AudioSource> sound;
        Maybe<Label> labelName;  // the teammate's name
        FIELDS(root, button, effect, arm, gauge, sound, labelName)
    };
    Ref<Object> originalObject;        // template of the floating badges
    Ref<UIIngameProfile> userProfile;  // the local player's badge, at a fixed position
    std::vector<ButtonHelp> btnHelps;  // two buttons
    Ref<Label> labelPID;
    FIELDS(originalObject, userProfile, btnHelps, labelPID)

    // -- creating badges, start and end of the battle
    void CreateTeam();
    void CreateEnemy();
    void AddBadge(const Ref<NetworkPlayer>& player);  // for a player who arrives during the fight
    void ActiveTeam(bool on);
    void ActiveEnemy(bool on);
    void EndIntro();
    void Fight();
    void StartOutro();
    void StartResult();

    Ref<UIIngameProfile> Get(int64_t pid) const;  // null if unknown; the fixed badge for the local player
    Ref<UIIngameProfile> GetProfile(int64_t pid) const { return Get(pid); }
    void TeamDeath(int64_t pid);
    void TeamRegen(int64_t pid);
    void EnemyRegen(int64_t pid);
    void ClearKiller();
    void ShowPID(bool on);
    static Vector3 DeadBadgePos(size_t slot);  // position of a dead teammate's badge

    void SetHelper(NetworkPlayer& mate);  // shows a free button, unless the player already helped `mate` in this life

protected:
    void OnAwake() override;
    void OnFrame() override;

private:
    using Profiles = std::vector<Ref<UIIngameProfile>>;
    Ref<UIIngameProfile> CreateProfile(const Ref<NetworkPlayer>& player);
    void PlaceBadges();
    void RaiseCoveredBadges();
    void SetTargetPosition(UIIngameProfile& badge, bool isEnemy);
    Profiles m_teamProfileList, m_enemyProfileList;  // in the order of TeamList and EnemyList
    std::vector<Ref<Object>> m_teamTarget;           // the teammates' heads

    // State of a help button. The two buttons are for two different teammates. Holding one hides the other.
    struct HelpOffer {
        Ref<NetworkPlayer> mate;  // null if the button is free
        bool isPressed = false;
    };
    bool IsInHelp(const NetworkPlayer& mate) const;
    void ShowHelpButton(size_t slot);
    void ActiveHelpButton(ButtonHelp& button, bool on);
    void PressHelp(size_t slot, bool isDown);
    void BeginHelp(size_t slot);
    void AbortHelp(size_t slot);  // the button was released too early
    void CompleteHelp(size_t slot);
    void StepHelp(size_t slot);  // called each frame
    void EndHelp(size_t slot);   // frees the button, and aborts a running help
    void ClearHelper(size_t slot);
    void ResetHelper();
    void PlayHelpVoice(ButtonHelp& button, const char* bank);
    std::array<HelpOffer, 2> m_helpers;
};
