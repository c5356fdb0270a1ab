/*
 * Flies a pool of particles whose places are used again and again. update() first ages and moves
 * the living, then fills dead places with as many new ones as the emission rate owes, and draw()
 * writes one quad for each place, dead or alive. A time left above 0 is the only mark of life, and
 * all the steps go by it. Positions are relative to the node, so those already flying move along
 * with it. Stopping the emission ends only the births; the rest live out their time.
 */
#include "engine/draw/ParticleSystem.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>

namespace engine {

// The steps are changes per second, worked out once at birth, so new properties do not alter them.
// The mode and the gravity are not kept here: fly() reads them from the current properties.
struct ParticleSystem::Particle {
    Vec2 position;
    Vec2 start;
    ColorF color;
    ColorF colorStep;
    float size = 0, sizeStep = 0;
    float spin = 0, spinStep = 0;
    float left = 0; // seconds to live
    // In the gravity mode:
    Vec2 velocity;
    float radialAcceleration = 0;
    float tangentialAcceleration = 0;
    // In the radius mode:
    float angle = 0, angleStep = 0;
    float radius = 0, radiusStep = 0;
};

// Each keeps its place among the others, also when some have gone: so a frame differs from the last one only where they
// fly.
bool ParticleSystem::isAlive(const Particle& particle) { return particle.left > 0; }

namespace {

constexpr float Degree = std::numbers::pi_v<float> / 180;

// Looks only: nothing that the player's luck depends on.
float vary(float value, float variance) {
    // One generator for all emitters, with the default seed, so each run of the program draws the
    // same sequence.
    static std::minstd_rand random;
    // The variance reaches to both sides: 4 with a variance of 1 gives 3 to 5.
    return value + variance * std::uniform_real_distribution<float>(-1, 1)(random);
}

ColorF vary(ColorF color, ColorF variance) {
    const auto share = [](float value, float by) { return std::clamp(vary(value, by), 0.f, 1.f); };
    return {share(color.r, variance.r), share(color.g, variance.g), share(color.b, variance.b),
            share(color.a, variance.a)};
}

// Brightest in the middle and gone at the rim.
Texture* softSpot() {
    constexpr char Name[] = "particles/soft spot";
    // Made at the first need and found by its name afterwards, so emitters without a picture share
    // one texture.
    if (Texture* made = textures().find(Name)) return made;
    constexpr int Side = 32;
    Image spot{Side, Side, std::vector<std::uint8_t>(Side * Side * 4, 255)};
    for (int y = 0; y < Side; ++y)
        for (int x = 0; x < Side; ++x) {
            // The centre lies between pixels 15 and 16, at 15.5, which keeps the spot symmetric.
            const float middle = Side / 2.f - 0.5f;
            const float distance = std::min(1.f, std::hypot(float(x) - middle, float(y) - middle) / (Side / 2.f));
            // Only alpha varies, the colour stays white for the tint. The curve is flat at both
            // ends, so neither middle nor rim shows an edge: 1 at distance 0, a half at 0.5, 0
            // from 1 on. The corners lie farther out and were capped at 1.
            spot.pixels[std::size_t(y * Side + x) * 4 + 3] =
                std::uint8_t(255 * (1 - distance) * (1 - distance) * (1 + 2 * distance));
        }
    return textures().add(Name, spot);
}

} // namespace

ParticleSystem::ParticleSystem() = default;
ParticleSystem::~ParticleSystem() = default;

void ParticleSystem::setProperties(const Properties& properties) {
    properties_ = properties;
    // Only sets memory aside; the places come with the first birth. A smaller capacity removes
    // nobody: those in places beyond it fly on, but these places are not filled again.
    particles_.reserve(std::size_t(std::max(0, properties.capacity)));
}

void ParticleSystem::setTexture(Texture* texture) { texture_ = texture; }

void ParticleSystem::stopEmission() { active_ = false; }
// Counted, because the size of the pool includes the dead places.
std::size_t ParticleSystem::particleCount() const { return std::size_t(std::ranges::count_if(particles_, isAlive)); }

void ParticleSystem::onEnter() {
    Node::onEnter();
    scheduleUpdate();
}

// --- Flying

void ParticleSystem::emit(Particle& particle) const {
    const Properties& p = properties_;
    particle = {};
    // A variance larger than the life can give 0 or less. Such a particle is never born, and
    // perSecond() below may rely on a divisor above 0.
    particle.left = vary(p.life, p.lifeVar);
    if (!isAlive(particle)) return;
    // From 30 to 10 in a life of 4 seconds makes -5 a second.
    const auto perSecond = [&](float from, float to) { return (to - from) / particle.left; };

    particle.start = particle.position = {vary(0, p.positionVar.x), vary(0, p.positionVar.y)};
    particle.color = vary(p.startColor, p.startColorVar);
    const ColorF end = vary(p.endColor, p.endColorVar);
    particle.colorStep = {perSecond(particle.color.r, end.r), perSecond(particle.color.g, end.g),
                          perSecond(particle.color.b, end.b), perSecond(particle.color.a, end.a)};
    particle.size = std::max(0.f, vary(p.startSize, p.startSizeVar));
    // The sign is tested before the variance is applied: below 0 the step stays 0 and the size is
    // kept.
    if (p.endSize >= 0) particle.sizeStep = perSecond(particle.size, std::max(0.f, vary(p.endSize, p.endSizeVar)));
    particle.spin = vary(p.startSpin, p.startSpinVar);
    particle.spinStep = perSecond(particle.spin, vary(p.endSpin, p.endSpinVar));

    const float angle = vary(p.angle, p.angleVar) * Degree;
    const float speed = vary(p.speed, p.speedVar);
    particle.velocity = {std::cos(angle) * speed, std::sin(angle) * speed};
    particle.radialAcceleration = vary(p.radialAcceleration, p.radialAccelerationVar);
    particle.tangentialAcceleration = vary(p.tangentialAcceleration, p.tangentialAccelerationVar);
    // The values of both modes are filled in, whichever is set, as fly() looks at the mode anew in
    // each frame.
    particle.angle = angle;
    particle.angleStep = vary(p.rotatePerSecond, p.rotatePerSecondVar) * Degree;
    particle.radius = vary(p.startRadius, p.startRadiusVar);
    particle.radiusStep = perSecond(particle.radius, vary(p.endRadius, p.endRadiusVar));
}

void ParticleSystem::fly(Particle& particle, float seconds) const {
    if (properties_.mode == Mode::Radius) {
        particle.angle += particle.angleStep * seconds;
        particle.radius += particle.radiusStep * seconds;
        // Subtracted, so at angle 0 the particle stands to the left of its start.
        particle.position = particle.start - Vec2(std::cos(particle.angle), std::sin(particle.angle)) * particle.radius;
    } else {
        const Vec2 way = particle.position - particle.start;
        const float length = way.length();
        // A particle still at its start has no direction outwards; the zero vector avoids a
        // division by 0 and leaves gravity alone to act.
        const Vec2 outward = length > 0 ? way / length : Vec2();
        const Vec2 sideways(-outward.y, outward.x);
        // The velocity changes first and the position then uses the new one, so gravity already
        // counts in the first frame.
        particle.velocity +=
            (properties_.gravity + outward * particle.radialAcceleration + sideways * particle.tangentialAcceleration) *
            seconds;
        particle.position += particle.velocity * seconds;
    }
    particle.color.r += particle.colorStep.r * seconds;
    particle.color.g += particle.colorStep.g * seconds;
    particle.color.b += particle.colorStep.b * seconds;
    particle.color.a += particle.colorStep.a * seconds;
    particle.size = std::max(0.f, particle.size + particle.sizeStep * seconds);
    particle.spin += particle.spinStep * seconds;
}

void ParticleSystem::update(float seconds) {
    for (Particle& particle : particles_) {
        if (!isAlive(particle)) continue;
        particle.left -= seconds;
        fly(particle, seconds);
    }
    // Once all are dead the places go too, and draw() has nothing to do. The memory stays for the
    // next births.
    if (std::ranges::none_of(particles_, isAlive)) particles_.clear();

    const std::size_t capacity = std::size_t(std::max(0, properties_.capacity));
    if (active_ && properties_.emissionRate > 0) {
        // What finds no room is not made up for later.
        owed_ = std::min(owed_ + properties_.emissionRate * seconds, float(capacity));
        // Only ever grows the pool. New places have no time left, so they count as dead until
        // emit() fills them.
        if (owed_ >= 1) particles_.resize(std::max(particles_.size(), capacity));
        // The search goes on from the last place instead of starting over, so one pass serves the
        // whole frame. When no place is free the loop still counts down, which drops those births.
        // The fraction below 1 is carried over: 62.5 a second at 0.01 seconds a frame gives one
        // birth in the second frame and leaves 0.25.
        for (std::size_t place = 0; owed_ >= 1; --owed_) {
            while (place < capacity && isAlive(particles_[place]))
                ++place;
            if (place < capacity) emit(particles_[place]);
        }
        // Added after the births, so even a duration of 0 sends out one frame's worth. A negative
        // duration never ends.
        elapsed_ += seconds;
        if (properties_.duration >= 0 && elapsed_ >= properties_.duration) stopEmission();
    }
}

void ParticleSystem::draw(Renderer& renderer) {
    if (particles_.empty() || displayedOpacity() == 0) return;
    Texture* texture = texture_ ? texture_.get() : softSpot();
    const Affine& world = worldTransform();
    const Color3 tint = displayedColor();
    const auto byte = [](float share, int factor) { return int(std::clamp(share, 0.f, 1.f) * float(factor)); };
    Vertex* vertex = renderer.quads(texture, blend_, particles_.size()).data();
    for (const Particle& particle : particles_) {
        if (!isAlive(particle)) {
            // The quads were asked for by the number of places, so a dead one must be written as
            // well: four equal corners cover no area.
            vertex = std::fill_n(vertex, 4, Vertex());
            continue;
        }
        const Color4 color(byte(particle.color.r, tint.r), byte(particle.color.g, tint.g),
                           byte(particle.color.b, tint.b), byte(particle.color.a, displayedOpacity()));
        // Negated, so a positive spin turns clockwise.
        const float angle = -particle.spin * Degree;
        const Vec2 right = Vec2(std::cos(angle), std::sin(angle)) * (particle.size / 2);
        // The first half side turned by 90 degrees; the two span the square around the position.
        const Vec2 up(-right.y, right.x);
        *vertex++ = {world.apply(particle.position - right - up), 0, 1, color};
        *vertex++ = {world.apply(particle.position + right - up), 1, 1, color};
        *vertex++ = {world.apply(particle.position - right + up), 0, 0, color};
        *vertex++ = {world.apply(particle.position + right + up), 1, 0, color};
    }
}

} // namespace engine
