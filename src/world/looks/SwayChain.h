#pragma once

#include "core/LateTurn.h"
#include "engine/graphics/renderers/FigureRenderers.h"
#include "engine/object/maths/AnimationCurve.h"
#include "engine/scene/ScriptBehaviour.h"
#include "world/looks/Strands.h"

namespace Client {

enum class RoleType { Man = 0, Woman = 1 };
ENGINE_ENUM(RoleType, Man, Woman)

// Lets the hair and ribbons of a figure swing after its animation, and keeps them out of its legs. Scripts say when, with `InitSwayChain`.
class SwayChain final : public ScriptBehaviour {
    ENGINE_TYPE(SwayChain, ScriptBehaviour)

public:
    static constexpr int lateTurn = LateTurn::Hair;

    enum class FreezeAxis { None = 0, X = 1, Y = 2, Z = 3 };

    bool isChuangJue = false;                // the figure is the one on the screen where characters are made, which has other bones
    std::vector<Ref<Transform>> m_BoneRoots; // of the chains
    // These apply to all chains, from the next start on; see `Strands::Values`.
    float Damping = 0, Elasticity = 0, Stiffness = 0, Inert = 0, Radius = 0;
    AnimationCurve DampingDistrib, ElasticityDistrib, StiffnessDistrib, InertDistrib, RadiusDistrib; // factors along the longest chain

    void InitSwayChain(RoleType role, float updateRate, float damping, float elasticity, float stiffness, float inert, float radius,
                       float gravityX, float gravityY, float gravityZ, float forceX, float forceY, float forceZ);
    void SetWeight(float value); // 0: as animated, 1: swinging
    float GetWeight() const { return weight; }

private:
    // Authored.
    RoleType role = RoleType::Man;
    std::vector<std::string> manBoneRoots = {"Bone107", "Bone091", "Bone095", "Bone099", "Bone071",
                                             "Bone078", "Bone082", "Bone086", "Bone075", "Bone110"},
                             womanBoneRoots = {"Bone109", "Bone076", "Bone071", "Bone085", "Bone096", "Bone081", "Bone090"},
                             manCJBoneRoots = {"Bone107", "Bone091", "Bone095", "Bone099", "Bone071",
                                               "Bone078", "Bone082", "Bone086", "Bone074", "Bone110"},
                             womanCJBoneRoots = {"Bone109", "Bone076", "Bone071", "Bone087", "Bone097", "Bone082", "Bone092"};
    float updateRate = 60; // steps a second; 0: one in each frame
    Vector3 gravity, force;
    float endLength = 0; // of a piece behind each chain, measured by its last bone
    Vector3 endOffset;   // without a length, the end of that piece as seen from the figure
    std::vector<Ref<SwayChainCollider>> colliders;
    std::vector<Ref<Transform>> exclusions;
    FreezeAxis freezeAxis = FreezeAxis::None;
    bool stopsAtDistance = false;
    Ref<Transform> distanceReference; // the main camera if there is none
    float distanceLimit = 20;

    Strands strands;
    Strands::Step step;
    Ref<SwayChainCollider> thighs[2];
    Vector3 firstGravity; // as the first root saw it
    Vector3 lastPosition;
    float time = 0; // not yet used up by steps,
    Vector3 way;    // and how far the figure went in it
    float weight = 1;
    bool isTooFar = false;
    FigureRenderers renderers;
    bool isSeen = true;

    void TakeOver(const SwayChain& source, const Copies& copies);
    void FindRoots(const std::vector<std::string>& names);
    void FitThighs();
    void SetUp();
    Vector3 FindEnd(const Transform& bone) const;
    void Restart();
    bool IsSwinging() const { return weight > 0 && isSeen && !(stopsAtDistance && isTooFar); }
    void CheckSeen();
    void CheckDistance();
    int CountSteps();
    Vector3 GetForce() const;

    void OnEnable() override { Restart(); }
    void OnFrame() override;
    void OnLateFrame() override;
    void OnDisable() override { strands.Restore(); }
    void OnDestroy() override;
};
ENGINE_ENUM(SwayChain::FreezeAxis, None, X, Y, Z)

} // namespace Client
