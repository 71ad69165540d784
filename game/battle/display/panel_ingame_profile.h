// The badges of all participants, and the help buttons.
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
        Ref<Object> root, button, effect;  // the last one while it is held
        Ref<ClipPlayer> arm;
        Maybe<Sprite> gauge;
        Ref<AudioSource> sound;
        FIELDS(root, button, effect, arm, gauge, sound)
    };
    Ref<Object> originalObject;        // of the floating badges
    Ref<UIIngameProfile> userProfile;  // of the local player; it stays where it is
    std::vector<ButtonHelp> btnHelps;  // 2
    Ref<Label> labelPID;
    std::vector<Ref<Widget>> corners;  // of the display: badges at the screen's edge keep clear of those that are shown
    Ref<Object> thumbs;                // holds the lower ones, whose buttons are away while the player is dead
    FIELDS(originalObject, userProfile, btnHelps, labelPID, corners, thumbs)

    // -- the stages of a battle
    void CreateTeam();
    void CreateEnemy();
    void Join(const Ref<NetworkPlayer>& late);  // amid the fight
    void ActiveTeam(bool on);
    void ActiveEnemy(bool on);
    void EndIntro();
    void Fight();
    void StartOutro();
    void StartResult();

    Ref<UIIngameProfile> Get(int64_t pid) const;  // none: nobody's. The local player's is the fixed one
    Ref<UIIngameProfile> GetProfile(int64_t pid) const { return Get(pid); }
    Ref<UIIngameProfile> GetNear(Vector3 place) const;  // of the enemy who is there
    void TeamDeath(int64_t pid);
    void TeamRegen(int64_t pid);
    void EnemyRegen(int64_t pid);
    void ClearKiller();
    void ShowPID(bool on);
    static Vector3 DeathPosition(size_t place);  // where the badge of a mate who is out waits

    void SetHelper(NetworkPlayer& one);  // offers him for help

protected:
    void OnAwake() override;
    void OnFrame() override;

private:
    using Profiles = std::vector<Ref<UIIngameProfile>>;
    Ref<UIIngameProfile> CreateProfile(const Ref<NetworkPlayer>& player);
    void PlaceProfiles();
    bool SetTargetPosition(UIIngameProfile& badge, bool isEnemy);  // says whether it is held at the screen's edge
    float Side() const;
    float Top() const;
    // `taken`: the corners, then the held ones that have their place.
    void GiveWay(UIIngameProfile& badge, std::vector<Rect>& taken, size_t cornerCount,
                 const std::vector<Rect>& floating);
    Rect AreaOf(const Widget& corner) const;
    Profiles m_teamProfileList, m_enemyProfileList;  // by place in the battle's lists
    std::vector<Ref<Object>> m_teamTarget;           // heads

    // Help: free, offered, held. Two mates can be offered at once; while one is held, the other one's button is away.
    struct Helper {
        Ref<NetworkPlayer> mate;  // none: free
        bool isHeld = false;
    };
    bool IsInHelp(const NetworkPlayer& mate) const;
    void ShowHelpButton(size_t slot);
    void ActiveHelpButton(ButtonHelp& button, bool on);
    void PressHelp(size_t slot, bool isDown);
    void BeginHelp(size_t slot);
    void EndHelp(size_t slot);  // let go too early
    void CompleteHelp(size_t slot);
    void CheckHelp(size_t slot);  // each frame
    void ClearHelper(size_t slot);
    void ResetHelper();
    void PlayHelpVoice(ButtonHelp& button, const char* bank);
    std::array<Helper, 2> m_helpers;
};
