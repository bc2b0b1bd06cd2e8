namespace Velmora;

/// <summary>English country names by two-letter code.</summary>
public static class CountryCodes
{
    /// <summary>
    /// Each line is cut by position: characters 0 and 1 are the key, character 2 is the separator,
    /// and the rest is the name, so "AD Andorra" gives "AD" and "Andorra". Names may therefore
    /// contain spaces, commas and brackets, and are returned exactly as written here. Trimming
    /// removes the carriage return that stays on each line if the source is saved with Windows line
    /// ends. A blank line, a code without a name or a duplicate code throws during initialization,
    /// which makes every use of the class fail, so keep one complete entry per line.
    /// </summary>
    private static readonly Dictionary<string, string> Names = """
        AD Andorra
        AE United Arab Emirates (the)
        AF Afghanistan
        AG Antigua and Barbuda
        AI Anguilla
        AL Albania
        AM Armenia
        AO Angola
        AQ Antarctica
        AR Argentina
        AS American Samoa
        AT Austria
        AU Australia
        AW Aruba
        AX Åland Islands
        AZ Azerbaijan
        BA Bosnia and Herzegovina
        BB Barbados
        BD Bangladesh
        BE Belgium
        BF Burkina Faso
        BG Bulgaria
        BH Bahrain
        BI Burundi
        BJ Benin
        BL Saint Barthélemy
        BM Bermuda
        BN Brunei Darussalam
        BO Bolivia (Plurinational State of)
        BQ Bonaire, Sint Eustatius and Saba
        BR Brazil
        BS Bahamas (the)
        BT Bhutan
        BV Bouvet Island
        BW Botswana
        BY Belarus
        BZ Belize
        CA Canada
        CC Cocos (Keeling) Islands (the)
        CD Congo (the Democratic Republic of the)
        CF Central African Republic (the)
        CG Congo (the)
        CH Switzerland
        CI Côte d'Ivoire
        CK Cook Islands (the)
        CL Chile
        CM Cameroon
        CN China
        CO Colombia
        CR Costa Rica
        CU Cuba
        CV Cabo Verde
        CW Curaçao
        CX Christmas Island
        CY Cyprus
        CZ Czechia
        DE Germany
        DJ Djibouti
        DK Denmark
        DM Dominica
        DO Dominican Republic (the)
        DZ Algeria
        EC Ecuador
        EE Estonia
        EG Egypt
        EH Western Sahara
        ER Eritrea
        ES Spain
        ET Ethiopia
        FI Finland
        FJ Fiji
        FK Falkland Islands (the) [Malvinas]
        FM Micronesia (Federated States of)
        FO Faroe Islands (the)
        FR France
        GA Gabon
        GB United Kingdom
        GD Grenada
        GE Georgia
        GF French Guiana
        GG Guernsey
        GH Ghana
        GI Gibraltar
        GL Greenland
        GM Gambia (the)
        GN Guinea
        GP Guadeloupe
        GQ Equatorial Guinea
        GR Greece
        GS South Georgia and the South Sandwich Islands
        GT Guatemala
        GU Guam
        GW Guinea-Bissau
        GY Guyana
        HK Hong Kong
        HM Heard Island and McDonald Islands
        HN Honduras
        HR Croatia
        HT Haiti
        HU Hungary
        ID Indonesia
        IE Ireland
        IL Israel
        IM Isle of Man
        IN India
        IO British Indian Ocean Territory (the)
        IQ Iraq
        IR Iran
        IS Iceland
        IT Italy
        JE Jersey
        JM Jamaica
        JO Jordan
        JP Japan
        KE Kenya
        KG Kyrgyzstan
        KH Cambodia
        KI Kiribati
        KM Comoros (the)
        KN Saint Kitts and Nevis
        KP Korea (the Democratic People's Republic of)
        KR Korea (the Republic of)
        KW Kuwait
        KY Cayman Islands (the)
        KZ Kazakhstan
        LA Lao People's Democratic Republic (the)
        LB Lebanon
        LC Saint Lucia
        LI Liechtenstein
        LK Sri Lanka
        LR Liberia
        LS Lesotho
        LT Lithuania
        LU Luxembourg
        LV Latvia
        LY Libya
        MA Morocco
        MC Monaco
        MD Moldova (the Republic of)
        ME Montenegro
        MF Saint Martin (French part)
        MG Madagascar
        MH Marshall Islands (the)
        MK Republic of North Macedonia
        ML Mali
        MM Myanmar
        MN Mongolia
        MO Macao
        MP Northern Mariana Islands
        MQ Martinique
        MR Mauritania
        MS Montserrat
        MT Malta
        MU Mauritius
        MV Maldives
        MW Malawi
        MX Mexico
        MY Malaysia
        MZ Mozambique
        NA Namibia
        NC New Caledonia
        NE Niger
        NF Norfolk Island
        NG Nigeria
        NI Nicaragua
        NL Netherlands
        NO Norway
        NP Nepal
        NR Nauru
        NU Niue
        NZ New Zealand
        OM Oman
        PA Panama
        PE Peru
        PF French Polynesia
        PG Papua New Guinea
        PH Philippines
        PK Pakistan
        PL Poland
        PM Saint Pierre and Miquelon
        PN Pitcairn
        PR Puerto Rico
        PS Palestine, State of
        PT Portugal
        PW Palau
        PY Paraguay
        QA Qatar
        RE Réunion
        RO Romania
        RS Serbia
        RU Russia
        RW Rwanda
        SA Saudi Arabia
        SB Solomon Islands
        SC Seychelles
        SD Sudan
        SE Sweden
        SG Singapore
        SH Saint Helena, Ascension and Tristan da Cunha
        SI Slovenia
        SJ Svalbard and Jan Mayen
        SK Slovakia
        SL Sierra Leone
        SM San Marino
        SN Senegal
        SO Somalia
        SR Suriname
        SS South Sudan
        ST Sao Tome and Principe
        SV El Salvador
        SX Sint Maarten (Dutch part)
        SY Syrian Arab Republic (the)
        SZ Eswatini
        TC Turks and Caicos Islands (the)
        TD Chad
        TF French Southern Territories (the)
        TG Togo
        TH Thailand
        TJ Tajikistan
        TK Tokelau
        TL Timor-Leste
        TM Turkmenistan
        TN Tunisia
        TO Tonga
        TR Turkey
        TT Trinidad and Tobago
        TV Tuvalu
        TW Taiwan (Province of China)
        TZ Tanzania, United Republic of
        UA Ukraine
        UG Uganda
        UM United States Minor Outlying Islands (the)
        US USA
        UY Uruguay
        UZ Uzbekistan
        VA Holy See (the)
        VC Saint Vincent and the Grenadines
        VE Venezuela
        VG Virgin Islands (British)
        VI Virgin Islands (U.S.)
        VN Viet Nam
        VU Vanuatu
        WF Wallis and Futuna
        WS Samoa
        YE Yemen
        YT Mayotte
        ZA South Africa
        ZM Zambia
        ZW Zimbabwe
        """.Split('\n', StringSplitOptions.TrimEntries).ToDictionary(line => line[..2], line => line[3..]);

    /// <summary>The name of the country, or an empty text if the code is null or unknown.</summary>
    public static string GetName(string? code) => code == null ? "" : Names.GetValueOrDefault(code.ToUpperInvariant(), "");
}
