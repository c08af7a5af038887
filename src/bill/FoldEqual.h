// Each line goes into the first one before it that is the same; the others stay in their order.
#pragma once

#include <algorithm>
#include <utility>
#include <vector>

template<class L, class Same, class Add> void FoldEqual(std::vector<L>& lines, Same same, Add add) {
    std::vector<L> kept;
    kept.reserve(lines.size());
    for (L& line : lines) {
        const auto first = std::ranges::find_if(kept, [&](const L& earlier) { return same(earlier, line); });
        if (first == kept.end())
            kept.push_back(std::move(line));
        else
            add(*first, line);
    }
    lines = std::move(kept);
}
