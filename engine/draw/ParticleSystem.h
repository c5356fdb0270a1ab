// Sends out many small pictures. The properties are those of the common particle designers; a definition file is a
// property list of them. Gravity properties count in the gravity mode, radii in the radius mode.
#pragma once

#include "engine/draw/Renderer.h"
#include "engine/scene/Node.h"

#include <vector>

namespace engine {

class ParticleSystem : public Node {
public:
    enum class Mode { Gravity, Radius };
    enum class Preset { Flower, Sun, Fire, Fireworks, Galaxy, Meteor, Spiral, Explosion, Smoke, Snow, Rain };

    static constexpr float Forever = -1;

    struct Properties {
        Mode mode = Mode::Gravity;
        int capacity = 0;
        float duration = Forever;
        float emissionRate = 0; // particles a second
        float life = 0, lifeVar = 0;
        float startSize = 0, startSizeVar = 0;
        float endSize = -1, endSizeVar = 0; // -1: as the start
        float startSpin = 0, startSpinVar = 0;
        float endSpin = 0, endSpinVar = 0;
        float angle = 0, angleVar = 0; // degrees, counter-clockwise from the right
        ColorF startColor, startColorVar{0, 0, 0, 0};
        ColorF endColor, endColorVar{0, 0, 0, 0};
        Vec2 positionVar;
        Vec2 gravity;
        float speed = 0, speedVar = 0;
        float tangentialAcceleration = 0, tangentialAccelerationVar = 0;
        float radialAcceleration = 0, radialAccelerationVar = 0;
        float startRadius = 0, startRadiusVar = 0;
        float endRadius = 0, endRadiusVar = 0;
        float rotatePerSecond = 0, rotatePerSecondVar = 0;
    };

    static ParticleSystem* create() { return make<ParticleSystem>(); } // an empty emitter
    static ParticleSystem* create(Preset preset);
    // Null, with a log line, when the file cannot be read.
    static ParticleSystem* create(const std::string& plistFile);
    ParticleSystem();
    ~ParticleSystem() override;

    const Properties& properties() const { return properties_; }
    void setProperties(const Properties& properties); // those alive fly on
    void setTexture(Texture* texture);                // null: a soft round spot
    void setBlend(Blend blend) { blend_ = blend; }
    void stopEmission();
    std::size_t particleCount() const;

    void onEnter() override;
    void update(float seconds) override;
    void draw(Renderer& renderer) override;

private:
    struct Particle;
    static bool isAlive(const Particle& particle);
    void emit(Particle& particle) const;
    void fly(Particle& particle, float seconds) const;

    Properties properties_;
    Ref<Texture> texture_;
    Blend blend_ = Blend::Additive;
    bool active_ = true;
    float elapsed_ = 0;
    float owed_ = 0;
    std::vector<Particle> particles_;
};

} // namespace engine
