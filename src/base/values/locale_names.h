#pragma once

#include "base/core/text/name_index.h"

// The choices of a language and of a country, after ISO 639 and ISO 3166.

// clang-format off
inline constexpr YEnumNameIndex kYLanguageNames(
    "Default", "C", "Abkhazian", "Afan", "Afar", "Afrikaans", "Albanian", "Amharic", "Arabic", "Armenian", "Assamese",
    "Aymara", "Azerbaijani", "Bashkir", "Basque", "Belarusian", "Bengali", "BihariLanguages", "Bislama", "Bosnian",
    "Breton", "Bulgarian", "Burmese", "Catalan", "CentralKhmer", "Chinese", "Corsican", "Croatian", "Czech", "Danish",
    "Dutch", "Dzongkha", "English", "Esperanto", "Estonian", "Faroese", "Fijian", "Finnish", "French", "Gaelic",
    "Galician", "Georgian", "German", "Greek", "Guarani", "Gujarati", "Hausa", "Hebrew", "Hindi", "Hungarian",
    "Icelandic", "Indonesian", "Interlingua", "Interlingue", "Inuktitut", "Inupiaq", "Irish", "Italian", "Japanese",
    "Javanese", "Kalaallisut", "Kannada", "Kashmiri", "Kazakh", "Kinyarwanda", "Kirghiz", "Korean", "Kurdish", "Lao",
    "Latin", "Latvian", "Lingala", "Lithuanian", "Macedonian", "Malagasy", "Malay", "Malayalam", "Maltese", "Maori",
    "Marathi", "Mongolian", "Nauru", "Nepali", "Norwegian", "Occitan", "Oriya", "Panjabi", "Persian", "Polish",
    "Portuguese", "Pushto", "Quechua", "Romanian", "Romansh", "Rundi", "Russian", "Samoan", "Sango", "Sanskrit",
    "Serbian", "Shona", "Sindhi", "Sinhala", "Slovak", "Slovenian", "Somali", "Sotho", "Spanish", "Sundanese",
    "Swahili", "Swati", "Swedish", "Tagalog", "Tahitian", "Tajik", "Tamil", "Tatar", "Telugu", "Thai", "Tibetan",
    "Tigrinya", "Tonga", "Tsonga", "Tswana", "Turkish", "Turkmen", "Twi", "Uighur", "Ukrainian", "Urdu", "Uzbek",
    "Vietnamese", "Volapuk", "Welsh", "WesternFrisian", "Wolof", "Xhosa", "Yiddish", "Yoruba", "Zhuang", "Zulu",
    "Nynorsk");

inline constexpr YEnumNameIndex kYCountryNames(
    "Default", "Afghanistan", "Albania", "Algeria", "AmericanSamoa", "Andorra", "Angola", "Anguilla", "Antarctica",
    "AntiguaAndBarbuda", "Argentina", "Armenia", "Aruba", "Australia", "Austria", "Azerbaijan", "Bahamas", "Bahrain",
    "Bangladesh", "Barbados", "Belarus", "Belgium", "Belize", "Benin", "Bermuda", "Bhutan", "Bolivia",
    "BosniaAndHerzegovina", "Botswana", "Brazil", "BritishIndianOceanTerritory", "BritishVirginIslands",
    "BruneiDarussalam", "Bulgaria", "BurkinaFaso", "Burundi", "CaboVerde", "Cambodia", "Cameroon", "Canada",
    "CaymanIslands", "CentralAfricanRepublic", "Chad", "Chile", "China", "ChristmasIsland", "Cocos", "Colombia",
    "Comoros", "Congo", "CookIslands", "CostaRica", "CoteDIvoire", "Croatia", "Cuba", "Curacao", "Cyprus", "Czechia",
    "DemocraticRepublicOfCongo", "Denmark", "Djibouti", "Dominica", "DominicanRepublic", "Ecuador", "Egypt",
    "ElSalvador", "EquatorialGuinea", "Eritrea", "Estonia", "Eswatini", "Ethiopia", "FalklandIslands", "FaroeIslands",
    "Fiji", "Finland", "France", "FrenchGuiana", "FrenchPolynesia", "FrenchSouthernTerritories", "Gabon", "Gambia",
    "Georgia", "Germany", "Ghana", "Gibraltar", "Greece", "Greenland", "Grenada", "Guadeloupe", "Guam", "Guatemala",
    "Guinea", "GuineaBissau", "Guyana", "Haiti", "HeardIslandAndMcDonaldIslands", "Honduras", "HongKong", "Hungary",
    "Iceland", "India", "Indonesia", "Iran", "Iraq", "Ireland", "Israel", "Italy", "Jamaica", "Japan", "Jordan",
    "Kazakhstan", "Kenya", "Kiribati", "Kuwait", "Kyrgyzstan", "Laos", "Latvia", "Lebanon", "Lesotho", "Liberia",
    "Libya", "Liechtenstein", "Lithuania", "Luxembourg", "Macao", "Madagascar", "Malawi", "Malaysia", "Maldives",
    "Mali", "Malta", "MarshallIslands", "Martinique", "Mauritania", "Mauritius", "Mayotte", "Mexico", "Micronesia",
    "Moldova", "Monaco", "Mongolia", "Montenegro", "Montserrat", "Morocco", "Mozambique", "Myanmar", "Namibia",
    "Nauru", "Nepal", "Netherlands", "NewCaledonia", "NewZealand", "Nicaragua", "Niger", "Nigeria", "Niue",
    "NorfolkIsland", "NorthKorea", "NorthMacedonia", "NorthernMarianaIslands", "Norway", "Oman", "Pakistan", "Palau",
    "Palestine", "Panama", "PapuaNewGuinea", "Paraguay", "Peru", "Philippines", "Pitcairn", "Poland", "Portugal",
    "PuertoRico", "Qatar", "Reunion", "Romania", "RussianFederation", "Rwanda", "SaintHelena", "SaintKittsAndNevis",
    "SaintLucia", "SaintPierreAndMiquelon", "SaintVincentAndTheGrenadines", "Samoa", "SanMarino",
    "SaoTomeAndPrincipe", "SaudiArabia", "Senegal", "Serbia", "Seychelles", "SierraLeone", "Singapore", "Slovakia",
    "Slovenia", "SolomonIslands", "Somalia", "SouthAfrica", "SouthGeorgiaAndTheSouthSandwichIslands", "SouthKorea",
    "SouthSudan", "Spain", "SriLanka", "Sudan", "Suriname", "SvalbardAndJanMayen", "Sweden", "Switzerland", "Syria",
    "Taiwan", "Tajikistan", "Tanzania", "Thailand", "TimorLeste", "Togo", "Tokelau", "Tonga", "TrinidadAndTobago",
    "Tunisia", "Turkiye", "Turkmenistan", "TurksAndCaicosIslands", "Tuvalu", "USVirginIslands", "Uganda", "Ukraine",
    "UnitedArabEmirates", "UnitedKingdom", "UnitedStates", "Uruguay", "Uzbekistan", "Vanuatu", "VaticanCity",
    "Venezuela", "Vietnam", "WallisAndFutuna", "WesternSahara", "Yemen", "Yugoslavia", "Zambia", "Zimbabwe");
// clang-format on
