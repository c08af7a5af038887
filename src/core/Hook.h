// A call upward: a lower folder declares the hook, an upper one installs the function at start.
// Until then the call does nothing and answers an empty value.
#pragma once

template<class R, class... A> struct Hook {
    R (*Call)(A...) = nullptr;
    R operator()(A... a) const { return Call ? Call(a...) : R(); }
};
