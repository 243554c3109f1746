// Stands in for the map service's script: a geocoder that knows a few places.
(() => {
  const places = [
    ['12 Feldweg', 'Graz', 'Styria', 'Stmk', 'Austria', 'AT', 47.07, 15.44],
    ['8 Mill Lane', 'Guildford', 'England', 'England', 'United Kingdom', 'GB', 51.24, -0.57],
    ['401 Elm Street', 'Albany', 'New York', 'NY', 'United States', 'US', 42.65, -73.75],
    ['27 Harbour Road', 'Geelong', 'Victoria', 'VIC', 'Australia', 'AU', -38.15, 144.36],
    ['3-1 Sakuracho', 'Nara', 'Nara', 'Nara', 'Japan', 'JP', 34.69, 135.8],
    ['1 Polar Plateau', 'South Pole', 'Polar Region', 'AQ', 'Antarctica', 'AQ', -90, 0],
  ].map(([street, city, state, region, country, code, lat, lng]) => ({
    names: [city, state, region, country, code].map((name) => name.toLowerCase()),
    distanceTo: (point) => Math.hypot(point.lat - lat, point.lng - lng),
    address: (...parts) => ({
      formatted_address: [...parts, state, country].join(', '),
      address_components: [
        { short_name: region, types: ['administrative_area_level_1', 'political'] },
        { short_name: code, types: ['country', 'political'] },
      ],
      geometry: { location: { lat: () => lat, lng: () => lng } },
    }),
    street,
    city,
  }));

  class Geocoder {
    geocode({ location, address = '' }, answer) {
      const found = location ? nearest(location) : named(address);
      setTimeout(() => answer(found, found.length ? 'OK' : 'ZERO_RESULTS'));
    }
  }

  function nearest(point) {
    const [place] = places.toSorted((one, other) => one.distanceTo(point) - other.distanceTo(point));
    return [place.address(place.street, place.city), place.address(place.city)];
  }

  function named(text) {
    const parts = text.split(',').map((part) => part.trim().toLowerCase());
    return places
      .filter(({ names }) => parts.every((part) => names.includes(part)))
      .map((place) => place.address(place.city));
  }

  window.google = { maps: { Geocoder } };
  window.initGMap();
})();
