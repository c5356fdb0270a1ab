/*
 * Builds frame animations out of numbered pictures. The overload with a range only writes out its
 * numbers and hands them to the one with a list, which looks up the pictures and wraps them into
 * an action.
 */
#include "tables/FrameAnimation.h"

#include "framework/StringUtil.h"

#include <numeric>

engine::FiniteAction* playFrames(const std::string& pattern, const std::vector<int>& numbers, float secondsPerFrame,
                                 bool restoresFirstPicture) {
    std::vector<engine::Ref<engine::SpriteFrame>> frames;
    for (int number : numbers)
        if (engine::SpriteFrame* frame = engine::spriteFrames().find(qel::StringUtil::fill(pattern, number)))
            frames.emplace_back(frame);
    engine::SpriteAnimation* animation = engine::SpriteAnimation::create(std::move(frames), secondsPerFrame);
    animation->restoresFirstPicture = restoresFirstPicture;
    return engine::animate(animation);
}

engine::FiniteAction* playFrames(const std::string& pattern, int first, int last, float secondsPerFrame,
                                 bool restoresFirstPicture) {
    // Both ends count: 1 to 14 makes 14 numbers. `last` must not lie more than one below `first`,
    // or the negative count becomes a huge size.
    std::vector<int> numbers(std::size_t(last - first + 1));
    std::iota(numbers.begin(), numbers.end(), first);
    return playFrames(pattern, numbers, secondsPerFrame, restoresFirstPicture);
}
