// Temporary status effects as components of a participant, at most one of each kind. The game creates none.
#pragma once
#include "game/foundation/mono_behaviour_object.h"
#include "game/rules/common_define.h"

class Debuff : public MonoBehaviourObject {
public:
    static void CreateDebuff(const Ref<Object>& player, CommonDefine::eDebuff debuffType, float seconds);
    CommonDefine::eDebuff DebuffType() const { return m_debuff; }
    virtual void Play(const CommonDefine::Damage&) {}
    void SetDestroyTimer(float seconds);

protected:
    void OnWake() override;
    void OnFrame() override;
    void OnDisable() override;
    void EndAfter(float seconds);  // only for the local player and participants with an OwnerID
    Ref<NetworkPlayer> m_player;
    CommonDefine::eDebuff m_debuff = CommonDefine::eDebuff::NONE;

private:
    bool m_isActiveDestroyTimeer = false;
    float m_time = 0, m_maxTime = 0;  // seconds
};

class Fire : public Debuff {
public:
    void Init(float seconds) { EndAfter(seconds); }

protected:
    void OnEnable() override { m_debuff = CommonDefine::eDebuff::FIRE; }
    void OnDisable() override;
};

class Oil : public Debuff {
public:
    void Init(float seconds) { EndAfter(seconds); }

protected:
    void OnEnable() override { m_debuff = CommonDefine::eDebuff::OIL; }
};

class Explosion : public Debuff {
protected:
    void OnEnable() override;
};

class DotDamage : public MonoBehaviourObject {
public:
    void DoDotDamage(const CommonDefine::Damage& hit);  // sends "OnDotDamage" (attacker, damage) each second, 4 times

private:
    Routine CoDotDamage(CommonDefine::Damage hit);
};
