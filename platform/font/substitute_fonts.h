// Faces of the original platform and the installed ones of the same proportions that stand for
// them; font_catalog.cpp chooses by them. All names are as fontNameKey makes them.
#pragma once

#include <initializer_list>

namespace platform::inline oxlayer {

// The first one of `names` belongs to the name that font lists show.
struct Alias {
    const char16_t* listed;
    std::initializer_list<const char16_t*> names;
    const char16_t* family;
};
inline constexpr const char16_t* kRareIdeographs = u"ipamjmincho";
inline const Alias kAliases[] = {
    {u"ＭＳ 明朝", {u"ms明朝", u"msmincho"}, u"ipamincho"},
    {u"ＭＳ Ｐ明朝", {u"msp明朝", u"mspmincho"}, u"ipapmincho"},
    {u"ＭＳ ゴシック", {u"msゴシック", u"msgothic"}, u"ipagothic"},
    {u"ＭＳ Ｐゴシック", {u"mspゴシック", u"mspgothic"}, u"ipapgothic"},
    {u"MS UI Gothic", {u"msuigothic", u"msuiゴシック"}, u"ipapgothic"},
    {u"SimSun-ExtB",
     {u"simsun-extb", u"mingliu-extb", u"pmingliu-extb", u"mingliu_hkscs-extb"},
     kRareIdeographs},
    {u"Arial", {u"arial", u"helvetica", u"helv"}, u"liberationsans"},
    {u"Arial Narrow", {u"arialnarrow"}, u"liberationsansnarrow"},
    {u"Courier New", {u"couriernew", u"courier"}, u"liberationmono"},
    {u"Times New Roman", {u"timesnewroman", u"times", u"tmsrmn"}, u"liberationserif"},
};

// What a name that nothing answers still tells of its looks.
struct Hint {
    const char16_t* part;
    bool japanese;
    const char16_t* family;
};
inline constexpr Hint kHints[] = {
    {u"p明朝", true, u"ipapmincho"},
    {u"pゴシック", true, u"ipapgothic"},
    {u"pgothic", true, u"ipapgothic"},
    {u"meiryo", true, u"ipapgothic"},
    {u"明朝", true, u"ipamincho"},
    {u"mincho", true, u"ipamincho"},
    {u"ゴシック", true, u"ipagothic"},
    {u"gothic", true, u"ipagothic"},
    {u"system", true, u"ipagothic"},
    {u"couri", false, u"liberationmono"},
    {u"times", false, u"liberationserif"},
    {u"arial", false, u"liberationsans"},
    {u"helvetica", false, u"liberationsans"},
};

}  // namespace platform::inline oxlayer
