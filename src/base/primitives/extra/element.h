#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>

// The elements that the kernels of this folder work on. The folder holds the primitives that no product calls: the
// linker drops them as long as nothing outside includes them and none has an object with a constructor.
//
// A kernel checks nothing and returns no status. Its vectors may start at any byte address, `count` is in elements and
// at least 1, and a destination is either a source itself or apart from it. Any thread; nothing is allocated.

// Real part first. Unlike std::complex it holds integers too, and its product is the plain formula for every value.
template <typename T>
struct YComplexOf {
    T re, im;

    friend bool operator==(YComplexOf, YComplexOf) = default;
    friend YComplexOf operator-(YComplexOf a) { return {-a.re, -a.im}; }
    friend YComplexOf operator+(YComplexOf a, YComplexOf b) { return {a.re + b.re, a.im + b.im}; }
    friend YComplexOf operator-(YComplexOf a, YComplexOf b) { return {a.re - b.re, a.im - b.im}; }
    friend YComplexOf operator*(T a, YComplexOf b) { return {a * b.re, a * b.im}; }
    friend YComplexOf operator*(YComplexOf a, YComplexOf b) {
        return {a.re * b.re - a.im * b.im, a.re * b.im + a.im * b.re};
    }
};
using YCI16 = YComplexOf<int16_t>;
using YCI32 = YComplexOf<int32_t>;
using YCI64 = YComplexOf<int64_t>;
using YCF32 = YComplexOf<float>;
using YCF64 = YComplexOf<double>;

template <typename T>
struct YElementTraits {
    static constexpr bool kComplex = false;
    using Part = T;
};
template <typename T>
struct YElementTraits<YComplexOf<T>> {
    static constexpr bool kComplex = true;
    using Part = T;
};
template <typename Element>
constexpr bool kYIsComplex = YElementTraits<Element>::kComplex;
template <typename Element>
using YPartOf = typename YElementTraits<Element>::Part;

// `rule` applied to a real element, or to both parts of a complex one.
template <typename Element, typename Rule>
auto YEachPart(Element x, Rule rule) {
    if constexpr (kYIsComplex<Element>) {
        return YComplexOf<decltype(rule(x.re))>{rule(x.re), rule(x.im)};
    } else {
        return rule(x);
    }
}

template <typename Part, typename Element>
auto YWithParts(Element x) {
    return YEachPart(x, [](auto part) { return static_cast<Part>(part); });
}

template <typename T>
T YLoadElement(const T* vector, ptrdiff_t index) {
    T value;
    std::memcpy(&value, reinterpret_cast<const std::byte*>(vector) + index * ptrdiff_t{sizeof(T)}, sizeof(T));
    return value;
}

template <typename T>
void YStoreElement(T* vector, ptrdiff_t index, T value) {
    std::memcpy(reinterpret_cast<std::byte*>(vector) + index * ptrdiff_t{sizeof(T)}, &value, sizeof(T));
}

// destination[i] = rule(source[i])
template <typename From, typename To, typename Rule>
void YMapElements(const From* source, To* destination, int32_t count, Rule rule) {
    for (int32_t i = 0; i < count; ++i) YStoreElement<To>(destination, i, rule(YLoadElement(source, i)));
}

// As the processor's instructions, and unlike std::min and std::max: `b` when the two are equal or either is NaN.
template <typename T>
constexpr T YLesser(T a, T b) {
    return a < b ? a : b;
}
template <typename T>
constexpr T YGreater(T a, T b) {
    return a > b ? a : b;
}
